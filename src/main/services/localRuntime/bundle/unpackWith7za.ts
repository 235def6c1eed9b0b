import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Unpack } from './unpack'

const KEPT_LENGTH = 2_000
const SHOWN_LENGTH = 200

/** Quicker on Windows, and beside the program's own work. */
export const unpackWith7za =
  (program: string, total: number): Unpack =>
  async (archive, folder, onFiles) => {
    // Whatever a broken-off run has left is written over: its last file may be half there.
    const args = ['x', archive, `-o${folder}`, '-y', '-aoa', '-bsp2', '-bso0']
    const child = spawn(program, args, { windowsHide: true, stdio: ['ignore', 'ignore', 'pipe'] })
    let said = ''
    let percent = ''
    child.stderr.on('data', (chunk) => {
      said = (said + chunk).slice(-KEPT_LENGTH)
      const [, last = ''] = [...String(chunk).matchAll(/(\d+)%/g)].at(-1) ?? []
      if (!last || last === percent) return
      percent = last
      onFiles(Math.round((total * Number(last)) / 100))
    })
    const [code] = await once(child, 'close').catch((error: Error) => {
      throw new Error(`解压程序启动失败：${error.message}`)
    })
    if (code === 0) return total
    throw new Error(`7za 解压失败（exit ${code}）：${said.trim().slice(0, SHOWN_LENGTH)}`)
  }
