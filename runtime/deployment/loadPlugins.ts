/*
 * Imports the modules of plug-ins one after another and collects what they give. They share one
 * context, whose functions write into the provisions that are returned in the end. Something given
 * later therefore replaces what an earlier plug-in gave.
 */
import type { SearchProvider } from '../../src/shared/webSearch'
import { createCredentials } from '../credentials'
import type { Credentials } from '../credentials'
import type { FindExpert, Plugin, PluginContext } from './plugin'

/** What the program's plug-ins have given so far. */
export interface Provisions {
  search?: SearchProvider
  credentials: Credentials
  findExpert: FindExpert
}

/** One that can't be loaded leaves the others as they are. */
export async function loadPlugins(addresses: string[]): Promise<Provisions> {
  const provisions: Provisions = {
    credentials: createCredentials(),
    // Without a plug-in for experts no session has one, and callers needn't check for a missing
    // function.
    findExpert: () => undefined,
  }
  const context: PluginContext = {
    provideSearch: (provider) => void (provisions.search = provider),
    provideCredentials: provisions.credentials.replace,
    provideExperts: (find) => void (provisions.findExpert = find),
  }
  // The try lies inside the loop, so a failed import or a throwing plug-in is reported and the
  // next address still gets its turn.
  for (const address of addresses)
    try {
      const { default: plugin } = (await import(address)) as { default: Plugin }
      plugin(context)
    } catch (error) {
      console.error(`A plug-in can't be loaded: ${address}: ${(error as Error).message}`)
    }
  return provisions
}
