import { createPrivateKey, createPublicKey, X509Certificate } from 'node:crypto'
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { generate } from 'selfsigned'
import { writeWhole } from '../../src/files/writeWhole'

const YEARS = 10
const DAY_MS = 24 * 3_600_000

/** Whoever starts the program names it in NODE_EXTRA_CA_CERTS. */
export const certificateFile = (dataDir: string): string => path.join(dataDir, 'certificate.pem')

const keyFile = (dataDir: string) => path.join(dataDir, 'certificate-key.pem')

/** Nothing when a pair is missing or damaged, or isn't valid now: the clock may have been wrong then. */
function readPair(dataDir: string) {
  try {
    const cert = readFileSync(certificateFile(dataDir), 'utf8')
    const key = readFileSync(keyFile(dataDir), 'utf8')
    const { validFrom, validTo, publicKey } = new X509Certificate(cert)
    const isValid = Date.parse(validFrom) <= Date.now() && Date.parse(validTo) > Date.now() + DAY_MS
    const fits = publicKey.equals(createPublicKey(createPrivateKey(key)))
    return isValid && fits ? { cert, key } : undefined
  } catch {
    return undefined
  }
}

/** Of this machine alone; made at the first start and kept with the data. */
export async function openCertificate(dataDir: string): Promise<{ cert: string; key: string }> {
  const known = readPair(dataDir)
  if (known) return known
  const { cert, private: key } = await generate([{ name: 'commonName', value: '127.0.0.1' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    // Clocks are set back now and then.
    notBeforeDate: new Date(Date.now() - DAY_MS),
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
