/*
 * Tests packing from the request to the entries of the zip, in a fresh home with a fake file
 * manager. The helper sets the archive's settings before it hands out the function under test,
 * because packing needs a log folder. The cases cover a full run, a run that fails and logs that
 * change between collecting and packing.
 */
import { appendFileSync, readdirSync, rmSync } from 'node:fs'
import path from 'node:path'
import { buffer } from 'node:stream/consumers'
import { expect, it, vi } from 'vitest'
import { openPromise } from 'yauzl'
import { startInFreshHome } from '../../../shell/fakeHome'

async function start(files: Record<string, string>) {
  const host = await startInFreshHome(files)
  const opener = {
    openExternal: vi.fn(),
    openPath: vi.fn(async () => ''),
    showItemInFolder: vi.fn(),
  }
  Object.assign(host.shell, { opener })
  // Imported only after the host has started, and so is the function under test, so that both use
  // the same settings.
  const { setLogArchiveConfig } = await import('./config')
  setLogArchiveConfig({ logDir: host.at('data/logs'), appName: 'CRV', keepArchives: 2 })
  return { ...host, opener, ...(await import('./openLogsFolder')) }
}

async function entriesOf(zipPath: string): Promise<Record<string, string>> {
  const zip = await openPromise(zipPath)
  const entries: Record<string, string> = {}
  // The entries are read in the order of the archive, which lets the test check that the summary
  // comes first.
  for await (const entry of zip.eachEntry())
    entries[entry.fileName] = String(await buffer(await zip.openReadStreamPromise(entry)))
  return entries
}

it('packs the logs and what the runtime left, with a summary first', async () => {
  const { openLogsFolder, opener, at } = await start({
    'data/logs/corvale.log': 'line\n',
    '.corvale/sessions/a/s.jsonl': '{}',
    'data/CRV-20200101-000000.zip': '',
  })
  // The second call comes while the first is still packing, so both must get the path of one
  // archive.
  const [first, second] = await Promise.all([openLogsFolder(), openLogsFolder()])
  expect(first).toEqual(second)
  if (!first.success) throw new Error(first.error)
  const entries = await entriesOf(first.zipPath)
  expect(Object.keys(entries)).toEqual([
    'archive-summary.json',
    'logs/corvale.log',
    'zuv-sessions/a/s.jsonl',
  ])
  expect(entries['logs/corvale.log']).toBe('line\n')
  const summary = JSON.parse(entries['archive-summary.json']!)
  // Five bytes of the log line and two of the session make 7; the summary does not count itself.
  expect(summary).toMatchObject({ files: 2, totalBytes: 7, shellVersion: '1.1.1' })
  expect(opener.showItemInFolder).toHaveBeenCalledWith(first.zipPath)
  // With two archives to keep, the old one stays beside the new one, and no half-written file is
  // left over.
  expect(readdirSync(at('data')).sort()).toEqual([
    'CRV-20200101-000000.zip',
    path.basename(first.zipPath),
    'logs',
  ])
})

it('opens the folder of the logs when packing fails', async () => {
  const { openLogsFolder, opener, at, shell } = await start({ 'data/file/x': '' })
  // The archive would go beside this logs folder, that is into 'x', which is a file, so creating
  // the folder fails.
  Object.assign(shell.paths, { logs: at('data/file/x/logs') })
  opener.openPath.mockRejectedValue(new Error('no file manager'))
  expect(await openLogsFolder()).toMatchObject({ success: false })
  // Opening the folder was refused too, so the last resort is to show it in its parent.
  expect(opener.showItemInFolder).toHaveBeenCalledWith(at('data/logs'))
})

it('packs logs that grow or vanish while it reads them', async () => {
  const { at } = await start({ 'data/logs/a.log': 'kept', 'data/logs/b.log': 'gone' })
  const { collectLogFiles } = await import('./collectLogFiles')
  const { writeZip } = await import('./writeZip')
  const { files } = collectLogFiles([{ absDir: at('data/logs'), zipPrefix: 'logs' }])
  // Changes both files after their sizes were taken, as a running program might.
  appendFileSync(at('data/logs/a.log'), ' and more')
  rmSync(at('data/logs/b.log'))
  await writeZip(at('logs.zip'), {}, files)
  const entries = await entriesOf(at('logs.zip'))
  // The grown log is cut to the 4 bytes it had when collected, and the vanished one leaves an
  // empty entry, so neither spoils the archive.
  expect(entries).toEqual({ 'archive-summary.json': '{}', 'logs/a.log': 'kept', 'logs/b.log': '' })
})
