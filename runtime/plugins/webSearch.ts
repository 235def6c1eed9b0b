import { setTimeout as wait } from 'node:timers/promises'
import type { SearchMessages } from '../../src/shared/localRuntime'
import { createOstrimSearchProvider } from '../../src/shared/webSearch'
import type { SearchConfig } from '../../src/shared/webSearch'
import type { Plugin } from '../deployment/plugin'
import { openHostChannel } from './hostChannel'

/** How long a search waits for a configuration that it had to ask for. */
const REFRESH_MS = 3_000

/** Searches in the name of whoever is signed in; the program says who that is. */
const plugin: Plugin = ({ provideSearch }) => {
  const { send, hear } = openHostChannel<SearchMessages['fromChild'], SearchMessages['toChild']>()
  let config: SearchConfig | undefined
  let onConfig = () => {}

  hear('corvale:search-config', (message) => {
    config = message.config
    send({ type: 'corvale:search-config:ack', id: message.id, ok: true })
    onConfig()
  })
  provideSearch(
    createOstrimSearchProvider({
      getConfig: () => config,
      refreshConfig() {
        const came = new Promise<void>((resolve) => (onConfig = resolve))
        send({ type: 'corvale:search-config:request' })
        return Promise.race([came, wait(REFRESH_MS)])
      },
    }),
  )
  send({ type: 'corvale:search-config:ready' })
}

export default plugin
