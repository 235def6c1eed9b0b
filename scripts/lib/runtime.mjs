// Lays out the agent runtime as the program expects it, with the Node.js that runs this build.
import { createHash } from 'node:crypto'
import {
  appendFileSync,
  cpSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import path from 'node:path'
import { ROOT } from './root.mjs'

const PACKAGE = 'node_modules/@zuv-host/zuv'
const ENTRY = `${PACKAGE}/lib/bin.js`
const EXPERT_ADAPTER = 'plugins/corvale-expert-adapter/lib/index.js'
const SEARCH_TOOL = `node_modules/@vscode/ripgrep-${process.platform}-${process.arch}`
/** Agents start it for each document that they read. */
export const DOCUMENT_READER = 'agent/documents/reader/main.ts'
const READER = `${PACKAGE}/lib/documentReader.js`
const PDF_LIBRARY = 'node_modules/pdfjs-dist'
const MANIFEST = 'runtime-manifest.json'
const IS_WINDOWS = process.platform === 'win32'
const NODE = IS_WINDOWS ? 'node/node.exe' : 'node/bin/node'

const readJson = (file) => JSON.parse(readFileSync(path.join(ROOT, file), 'utf8'))

const hashOf = (file) => createHash('sha256').update(readFileSync(file)).digest('hex')

/** `bundle(input, output)` writes a script, with its parts beside it; an installed runtime needs an interpreter of its own. */
export async function layOutRuntime(folder, { bundle, isPackaged = false }) {
  const place = (name) => path.join(folder, name)
  mkdirSync(place(path.dirname(NODE)), { recursive: true })
  await bundle('runtime/main.ts', place(ENTRY))
  await bundle('runtime/plugins/expertAdapter.ts', place(EXPERT_ADAPTER))
  await bundle(DOCUMENT_READER, place(READER))
  for (const part of ['package.json', 'cmaps'])
    cpSync(path.join(ROOT, PDF_LIBRARY, part), place(`${PDF_LIBRARY}/${part}`), { recursive: true })
  // An unpacked copy is known by the entry's hash, which therefore covers what stands beside it.
  const tools = readJson(`${SEARCH_TOOL}/package.json`).version
  const scripts = [EXPERT_ADAPTER, READER].map((file) => hashOf(place(file))).join(' ')
  appendFileSync(
    place(ENTRY),
    `// Node.js ${process.version}, search tool ${tools}, others ${scripts}\n`,
  )
  cpSync(path.join(ROOT, 'runtime/package.json'), place(`${PACKAGE}/package.json`))
  cpSync(path.join(ROOT, SEARCH_TOOL), place(SEARCH_TOOL), { recursive: true })
  rmSync(place(NODE), { force: true })
  if (isPackaged || IS_WINDOWS) cpSync(process.execPath, place(NODE))
  else symlinkSync(process.execPath, place(NODE))

  const others = readdirSync(folder, { recursive: true, withFileTypes: true }).filter(
    (entry) => !entry.isDirectory() && entry.name !== MANIFEST,
  )
  const manifest = {
    version: readJson('runtime/package.json').version,
    entry: ENTRY,
    entryHash: hashOf(place(ENTRY)),
    nodeBinary: NODE,
    platform: process.platform,
    arch: process.arch,
    fileCount: others.length + 1,
    // Users of an installed program get real models alone.
    offersPractice: !isPackaged,
  }
  writeFileSync(place(MANIFEST), JSON.stringify(manifest, null, 2))
}
