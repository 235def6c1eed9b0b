// Runs the outside services beside the program when `config.json` points to this machine.
import { spawn } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { ROOT } from './root.mjs'

const LOOPBACK = new Set(['127.0.0.1', 'localhost', '[::1]'])

async function answers(address) {
  try {
    await fetch(address, { signal: AbortSignal.timeout(1000) })
    return true
  } catch {
    return false
  }
}

/** Has the program trust the certificate that the services on this machine made for themselves. */
export function trustServices() {
  const folder = process.env.SERVICES_DATA ?? path.join(os.homedir(), '.quenloft', 'services')
  const certificate = path.join(folder, 'certificate.pem')
  if (!existsSync(certificate)) return {}
  const { NODE_EXTRA_CA_CERTS: others } = process.env
  if (!others || !existsSync(others)) return { NODE_EXTRA_CA_CERTS: certificate }
  // Only one file can be named.
  const all = path.join(folder, 'trusted.pem')
  writeFileSync(all, [others, certificate].map((file) => readFileSync(file, 'utf8')).join('\n'))
  return { NODE_EXTRA_CA_CERTS: all }
}

/** Undefined when they run elsewhere or already run here. */
export async function startServices() {
  const { apiUrl } = JSON.parse(readFileSync(path.join(ROOT, 'config.json'), 'utf8'))
  const address = new URL(apiUrl)
  if (!LOOPBACK.has(address.hostname) || (await answers(address.origin))) return undefined
  const services = spawn(process.execPath, [path.join(ROOT, 'dist/services.js')], {
    cwd: ROOT,
    // The channel tells the services when this process is gone, however it ended.
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
    env: { ...process.env, SERVICES_PORT: address.port || '80' },
  })
  await new Promise((resolve, reject) => {
    services.stdout.on('data', (chunk) => {
      process.stdout.write(chunk)
      if (String(chunk).includes('services ready')) resolve()
    })
    services.on('exit', (code) => reject(new Error(`The services ended early (status ${code}).`)))
  })
  return services
}
