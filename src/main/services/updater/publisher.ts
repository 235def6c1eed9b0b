import path from 'node:path'
import { hostLog } from '../log/hostLog'
import type { SystemTools } from './systemTools'

/** The application's folder on macOS: NAME.app/Contents/MacOS/PROGRAM. */
export const runningBundle = ({ executable }: SystemTools) => path.resolve(executable, '../../..')

async function checkOnMac(tools: SystemTools, bundle: string): Promise<void> {
  const details = await tools.run('codesign', ['-d', '--verbose=2', runningBundle(tools)])
  const team = /^TeamIdentifier=(\w{10})$/m.exec(details)?.[1]
  if (!team) throw new Error('The running application is not signed')
  const rule = `=anchor apple generic and certificate leaf[subject.OU] = "${team}"`
  await tools.run('codesign', ['--verify', '--deep', '--strict', `-R${rule}`, bundle])
}

/** The paths travel as variables, so that none of them can become part of the script. */
const WINDOWS_CHECK = `$ErrorActionPreference = 'Stop'
$running = Get-AuthenticodeSignature -LiteralPath $env:UPDATE_RUNNING
$package = Get-AuthenticodeSignature -LiteralPath $env:UPDATE_PACKAGE
if ($running.Status -ne 'Valid') { throw 'The running application is not signed' }
if ($package.Status -ne 'Valid') { throw $package.StatusMessage }
if ($package.SignerCertificate.Subject -cne $running.SignerCertificate.Subject) { throw $package.SignerCertificate.Subject }`

async function checkOnWindows({ run, executable }: SystemTools, file: string): Promise<void> {
  const args = ['-NoProfile', '-NonInteractive', '-Command', WINDOWS_CHECK]
  await run('powershell', args, { UPDATE_RUNNING: executable, UPDATE_PACKAGE: file })
}

/** Only the publisher of the running application may replace it. */
export async function requireSamePublisher(tools: SystemTools, candidate: string): Promise<void> {
  try {
    if (tools.platform === 'darwin') await checkOnMac(tools, candidate)
    else if (tools.platform === 'win32') await checkOnWindows(tools, candidate)
    else throw new Error(`No signatures on ${tools.platform}`)
  } catch (error) {
    hostLog.error('[Update] 安装包签名校验失败:', (error as Error).message)
    throw new Error('安装包签名无效，已取消安装')
  }
}
