import { Window } from 'happy-dom'

/**
 * What page code finds around it, for a test that runs it beside the host in one process. Whatever
 * the host needs of Node.js, such as `fetch`, stays as it is. Import it before any page code.
 */
const page = new Window({ url: 'http://page.localhost/' })

for (const name of ['window', 'document', 'location', 'localStorage'] as const)
  Object.defineProperty(globalThis, name, {
    value: name === 'window' ? page : page[name],
    configurable: true,
  })
