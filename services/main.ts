import os from 'node:os'
import path from 'node:path'
import { describeStartFailure } from '../src/shared/errors/startFailure'
import { allowSilentReplies } from '../src/shared/silentReplies'
import { startServices } from './startServices'

const port = Number(process.env.SERVICES_PORT ?? 47610)
/** The next port, unless it is told. */
const tlsPort = Number(process.env.SERVICES_TLS_PORT ?? port + 1)
const dataDir = process.env.SERVICES_DATA ?? path.join(os.homedir(), '.quenloft', 'services')

allowSilentReplies()
const services = await startServices({ port, tlsPort, dataDir, say: console.log }).catch(
  (error: Error) => {
    console.error(describeStartFailure(error))
    process.exit(1)
  },
)
console.log(`services ready ${services.origin}`)

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
  process.on(signal, () => process.exit(0))
// Whoever started them reads the verification codes: without a reader they would only be in the way.
process.on('disconnect', () => process.exit(0))
