import type { CredentialMessages } from '../../src/shared/localRuntime'
import type { Plugin } from '../deployment/plugin'
import { openHostChannel } from './hostChannel'

/** Takes the keys of the user's own models from the program, so that no file holds them. */
const plugin: Plugin = ({ provideCredentials }) => {
  const { send, hear } = openHostChannel<
    CredentialMessages['fromChild'],
    CredentialMessages['toChild']
  >()
  hear('corvale:credentials', ({ id, values }) => {
    provideCredentials(values)
    send({ type: 'corvale:credentials:ack', id, ok: true })
  })
  send({ type: 'corvale:credentials:ready' })
}

export default plugin
