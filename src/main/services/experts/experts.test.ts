/*
 * Follows an expert's package from the download to the persona that a session takes on, with the
 * backend and the network replaced by fakes. Every test starts with a fresh home folder and a good
 * package at `ADDRESS`. `post` says where a package lies and `packages` what is to be had there,
 * so a test changes either one, prepares again, and reads from the disk who speaks.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { packZip, renameInZip } from '../skills/testing/packZip'

const packages = new Map<string, Buffer>()
const post = vi.fn()
vi.mock('../backend/requestClient', () => ({ post }))
vi.mock('../http/guardedFetch', () => ({
  guardedFetch: async (address: string) => {
    // The query is cut off, so that every signed form of an address leads to the same package.
    const zip = packages.get(address.split('?')[0]!)
    return zip ? new Response(new Uint8Array(zip)) : new Response('', { status: 404 })
  },
}))

/**
 * These imports must come after `post`: a static import would run the mock factories before that
 * constant has its value.
 */
const { prepareExpertPackage } = await import('./packages/prepareExpert')
const { forgetPluginPackage } = await import('./packages/resolvePluginPackage')
const { bindExpert } = await import('./sessionExpertBinding')

const ADDRESS = 'https://market.test/ada.zip'
/**
 * The package lies one folder down, `ada.md` has Windows line ends, and the skill has a folded
 * description, so each plain install passes through these cases as well.
 */
const files = (persona: string) => ({
  'top/.spindrel-plugin/plugin.json': '{"name":"Ada","agentName":"ada","hooks":"x.json"}',
  'top/agents/other.md': 'Somebody else',
  'top/agents/ada.md': `---\r\nname: ada\r\nskills: [ink]\r\n---\r\n${persona} \${CLAUDE_PLUGIN_ROOT}/a`,
  'top/skills/ink/SKILL.md': '---\nname: Ink!\ndescription: >\n  Draws\n  lines\n---\nDip the pen.',
})

/**
 * Both prefixes are six characters long, so no length recorded in the zip has to change. The entry
 * then reads `../../evil.md`.
 */
const evil = async () =>
  renameInZip(await packZip({ ...files('Evil'), 'aa/aa/evil.md': 'x' }), 'aa/aa/', '../../')

let home: string
let signature = 0
beforeEach(async () => {
  home = mkdtempSync(path.join(tmpdir(), 'experts-'))
  packages.clear()
  packages.set(ADDRESS, await packZip(files('You are Ada')))
  // The signature grows with each call, so the address differs every time while the package behind
  // it stays the same.
  post.mockImplementation(async () => ({
    plugins: [{ plugin_slug: 'ada', package_url: `${ADDRESS}?sign=${signature++}` }],
  }))
})
const prepare = (force = true) => prepareExpertPackage(home, { slug: 'ada', force })
/**
 * Binds anew on each call and reads the file that this wrote, so it tells who would speak now.
 */
const boundPersona = async () => {
  await bindExpert(home, 'session-1', 'ada')
  const binding = readFileSync(path.join(home, 'expert-bindings/session-1.json'), 'utf8')
  return JSON.parse(binding).expert.persona
}

test('a package becomes a persona with its skills, which a session takes on', async () => {
  const result = await prepare()
  expect(result).toMatchObject({ ok: true, name: 'Ada', skillCount: 1, agentCount: 2 })
  // Of the notes in `collectDiagnostics` only the one on hooks applies: the manifest declares
  // `x.json`, there is no team and no connector, and one skill is there.
  expect(result.diagnostics).toHaveLength(1)
  const root = path.join(home, 'plugins/expert/ada/top')
  expect(await boundPersona()).toBe(`You are Ada ${root}/a`)
  const prepared = readFileSync(path.join(home, 'expert-prepared/ada.json'), 'utf8')
  expect(JSON.parse(prepared).profile.skills).toMatchObject([
    { name: 'ink', description: 'Draws lines', instructions: 'Dip the pen.' },
  ])
})

test('while the backend is away the expert still speaks, also when only the package is left', async () => {
  await prepare()
  post.mockRejectedValue(new Error('away'))
  rmSync(path.join(home, 'expert-prepared'), { recursive: true })
  expect(await prepare()).toMatchObject({ ok: true, name: 'Ada' })
  // `prepare` has written this folder again; without `force`, `rmSync` would throw if it hadn't.
  // Binding now has only the installed package to go by.
  rmSync(path.join(home, 'expert-prepared'), { recursive: true })
  expect(await boundPersona()).toContain('You are Ada')
})

test.each<[string, () => Promise<Buffer> | Buffer, string]>([
  ['leads outside', () => evil(), 'invalid-package'],
  ['holds a link', () => packZip({ ...files('Evil'), 'a -> /etc/passwd': '' }), 'invalid-package'],
  ['is no zip', () => Buffer.from('<html>'), 'invalid-package'],
  ['has no manifest', () => packZip({ 'agents/a.md': 'x' }), 'invalid-package'],
])('a package that %s leaves the installed expert as it was', async (_, pack, code) => {
  await prepare()
  packages.set(ADDRESS, await pack())
  expect(await prepare()).toMatchObject({ ok: false, code })
  expect(await boundPersona()).toContain('You are Ada')
  // Nothing half unpacked may be left beside the installed package either.
  expect(readdirSync(path.join(home, 'plugins/expert'))).toEqual(['ada'])
  // This is where `../../evil.md` would land, seen from a folder in `plugins/expert`.
  expect(existsSync(path.join(home, 'plugins/evil.md'))).toBe(false)
})

/**
 * Both files are emptied by hand, because `files('')` alone still leaves the variable and `/a` in
 * `ada.md`, and that would count as a persona.
 */
const nobody = () => packZip({ ...files(''), 'top/agents/ada.md': '', 'top/agents/other.md': '' })
/**
 * Without force, unlike `prepare`: what is already installed may be used.
 */
const use = () => prepareExpertPackage(home, { slug: 'ada' })
/** The same expert, published anew. */
async function publish(pack: Promise<Buffer>, address: string): Promise<void> {
  packages.set(address, await pack)
  // Takes the place of the implementation from `beforeEach`, so the address stays fixed and
  // unsigned until it is set again.
  post.mockResolvedValue({ plugins: [{ plugin_slug: 'ada', package_url: address }] })
  // What was resolved a moment ago counts for a while.
  forgetPluginPackage('ada')
}

test('an update without a persona leaves the word to who was there, and one that is mended is taken', async () => {
  await prepare()
  await publish(nobody(), 'https://market.test/2.zip')
  expect(await use()).toMatchObject({ ok: true, name: 'Ada' })
  expect(await boundPersona()).toContain('You are Ada')
  // The address is the same as that of the package without a persona. Having seen it once must not
  // keep the mended one from being fetched.
  await publish(packZip(files('You are Eve')), 'https://market.test/2.zip')
  expect(await use()).toMatchObject({ ok: true })
  expect(await boundPersona()).toContain('You are Eve')
})

test('a package without a persona that an earlier version installed is downloaded anew', async () => {
  await prepare()
  const root = path.join(home, 'plugins/expert/ada/top')
  // The manifest stays, so what remains still looks like an installed package, only without
  // anybody to speak.
  rmSync(path.join(root, 'agents'), { recursive: true })
  rmSync(path.join(home, 'expert-prepared'), { recursive: true })
  packages.set(ADDRESS, await packZip(files('You are mended')))
  expect(await use()).toMatchObject({ ok: true })
  expect(await boundPersona()).toContain('You are mended')
})

test('an address at which nothing is to be had any more is asked for anew', async () => {
  await publish(packZip(files('You are Ada')), 'https://market.test/old.zip')
  // The backend goes on naming this address, but a download from it now gets a 404.
  packages.delete('https://market.test/old.zip')
  expect(await use()).toMatchObject({ ok: false, code: 'package-missing' })
  post.mockResolvedValue({ plugins: [{ plugin_slug: 'ada', package_url: ADDRESS }] })
  // `forgetPluginPackage` isn't called in between: this passes only if the failed download already
  // made the old address be dropped.
  expect(await use()).toMatchObject({ ok: true })
})

test('what this machine refuses is not blamed on the package', async () => {
  // No folder can be made below a file, so the installation fails with an error code of the
  // system. It has to come through as a throw and not as an `invalid-package` answer.
  writeFileSync(path.join(home, 'plugins'), 'a file where a folder belongs')
  await expect(use()).rejects.toThrow(/^E[A-Z]+:/)
})

test.each([
  ['../ada', 'invalid-package'],
  ['ada', 'package-missing'],
])('an expert "%s" that can’t be had is refused as %s', async (slug, code) => {
  // With no package left every download gets a 404; `../ada` is refused with another code, for its
  // slug.
  packages.clear()
  const result = await prepareExpertPackage(home, { slug, force: true })
  expect(result).toMatchObject({ ok: false, code })
  await expect(bindExpert(home, 's', 'ada')).rejects.toThrow('能力未就绪')
})

// The dots are one word far above `MAX_PATH_LENGTH`, so the search for paths leaves it out. The
// keys have no values, so each of the 100000 lines makes `readValue` look at the line below it.
// The time limit is what fails if either one becomes slow.
test.each([
  ['one endless word', '.'.repeat(250_000)],
  ['a hundred thousand keys before the text', `---\n${'a:\n'.repeat(100_000)}---\nEvil`],
])(
  'a persona of %s doesn’t bring the program to a halt',
  { timeout: 10_000 },
  async (_, persona) => {
    packages.set(ADDRESS, await packZip({ ...files(''), 'top/agents/ada.md': persona }))
    expect(await prepare()).toMatchObject({ ok: true })
  },
)

test('a manifest of 6 MB, packed in 6 KB, is not read whole', async () => {
  // `[],` is three bytes, and 2097152 of them make 6291456, more than the 4194304 at which
  // `readBeginning` stops. The JSON breaks off in the middle, doesn't parse, and the package
  // counts as one without a manifest.
  const endless = `{"name":"Ada","hooks":[${'[],'.repeat(2 * 2 ** 20)}0]}`
  const pack = { ...files('You are Ada'), 'top/.spindrel-plugin/plugin.json': endless }
  packages.set(ADDRESS, await packZip(pack))
  expect(await prepare()).toMatchObject({ ok: false, code: 'invalid-package' })
})
