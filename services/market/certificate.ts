import { createPrivateKey, createPublicKey, X509Certificate } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { generate } from 'selfsigned'
import { writeWhole } from '../../src/files/writeWhole'

const YEARS = 10
const DAY_MS = 24 * 3_600_000

/** Whoever starts the program names it in NODE_EXTRA_CA_CERTS. */
export const certificateFile = (dataDir: string): string => path.join(dataDir, 'certificate.pem')

const keyFile = (dataDir: string) => path.join(dataDir, 'certificate-key.pem')

/** Nothing when a pair is missing, has run out, or was broken off half-way. */
function readPair(dataDir: string) {
  if (![certificateFile, keyFile].every((file) => existsSync(file(dataDir)))) return undefined
  const [cert, key] = [certificateFile, keyFile].map((file) => readFileSync(file(dataDir), 'utf8'))
  const known = new X509Certificate(cert!)
  const isValid = Date.parse(known.validTo) > Date.now() + DAY_MS
  const fits = known.publicKey.equals(createPublicKey(createPrivateKey(key!)))
  return isValid && fits ? { cert: cert!, key: key! } : undefined
}

/** Of this machine alone; made at the first start and kept with the data. */
export async function openCertificate(dataDir: string): Promise<{ cert: string; key: string }> {
  const known = readPair(dataDir)
  if (known) return known
  const { cert, private: key } = await generate([{ name: 'commonName', value: '127.0.0.1' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    notAfterDate: new Date(Date.now() + YEARS * 365 * DAY_MS),
    extensions: [
      { name: 'basicConstraints', cA: true },
      {
        name: 'subjectAltName',
        altNames: [
          { type: 2, value: 'localhost' },
          { type: 7, ip: '127.0.0.1' },
        ],
      },
    ],
  })
  writeWhole(keyFile(dataDir), key)
  writeWhole(certificateFile(dataDir), cert)
  return { cert, key }
}
