/*
 * Tests installing, previewing and removing skills through the skill service, from the request
 * down to the files on disk. Each test starts its own store with startSkills, offers a package at
 * an address or sets a reply, and then checks both the answer and what the store holds. Damaged
 * packages are made by patching a well-formed zip, because a packer would hardly write such
 * entries itself.
 */
import { existsSync, readdirSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { declareSize, packZip, renameInZip } from '../testing/packZip'
import { MARKET, skillMd, startSkills } from '../testing/startSkills'

/**
 * The resolver's answer that sends the slug draw to the given address.
 */
const resolved = (package_url: string) => ({
  code: 0,
  data: { skills: [{ skill_slug: 'draw', package_url, version: '2.0' }] },
})

// The store starts with a tombstone for draw, so the last check shows that installing lifts it.
// The blanks around the slug show that it is trimmed.
test('a skill of the market lands once, however many ask for it', async () => {
  const { skillService, resolve, offer, requests, meta, listed, read } = await startSkills({
    '.corvale/skill-tombstones.json': '{"draw":5}',
  })
  const address = await offer('draw', { 'any/SKILL.md': skillMd('Draws'), 'any/a.txt': 'a' })
  resolve(resolved(address))
  const ask = () => skillService.installBySlug({ skill_slug: ' draw ' })
  expect(await Promise.all([ask(), ask()])).toEqual([{ success: true }, { success: true }])
  // One request resolves the slug and one fetches the package; the second ask, made at the same
  // time, adds none.
  expect(requests).toHaveLength(2)
  expect(listed()).toEqual(['draw'])
  // The name in the instructions becomes the slug, while the metadata keeps the package's own
  // name, Draws.
  expect(read('draw/SKILL.md')).toContain('name: draw\n')
  expect(meta('draw')).toMatchObject({ name: 'Draws', version: '2.0', source: 'url' })
  expect(await ask()).toEqual({ success: true, skipped: true, reason: 'already_installed' })
  expect(requests).toHaveLength(2)
  const { isSkillRemoved } = await import('../store/tombstones')
  expect(isSkillRemoved('draw')).toBe(false)
})

// Each row gives slug, resolver body, HTTP status, reason and message. An answer with code 1
// counts as a network failure, but code 0 without a skill as not found, though both carry the same
// message. The last row resolves well and fails only at the download, whose message joins the
// status with the code from the storage's XML.
test.each([
  ['draw/x', {}, 200, 'invalid_slug', '无效的 skill_slug: draw/x'],
  ['draw', {}, 401, 'unauthorized', '解析接口 HTTP 401'],
  ['draw', {}, 404, 'not_supported', '解析接口 HTTP 404'],
  ['draw', {}, 502, 'network', '解析接口 HTTP 502'],
  ['draw', { code: 1 }, 200, 'network', '未解析到技能包: draw'],
  ['draw', { code: 0, skills: [] }, 200, 'not_found', '未解析到技能包: draw'],
  ['draw', resolved('http://127.0.0.1/a.zip'), 200, 'invalid_package', '未解析到技能包: draw'],
  ['draw', resolved(`${MARKET}/gone.zip`), 200, 'install_failed', 'HTTP 404 NoSuchKey'],
])('%s with %j and HTTP %i fails as %s', async (slug, body, status, reason, error) => {
  const { skillService, resolve, listed } = await startSkills()
  resolve(body, status)
  const result = await skillService.installBySlug({ skill_slug: slug })
  expect(result).toEqual({ success: false, reason, error })
  expect(listed()).toEqual([])
})

test.each(['fetch failed', 'terminated', 'The operation was aborted due to timeout'])(
  'a download that ends with "%s" is a matter of the network',
  async (message) => {
    const { skillService, resolve, reply } = await startSkills()
    resolve(resolved(`${MARKET}/draw.zip`))
    // Every row rejects with the same error class, so only the message can tell the reason.
    reply(`${MARKET}/draw.zip`, () => Promise.reject(new TypeError(message)))
    const { reason } = await skillService.installBySlug({ skill_slug: 'draw' })
    expect(reason).toBe('network')
  },
)

/**
 * The placeholder name has eleven bytes, and so has each name that replaces it, such as
 * ../evil.txt. Lengths and offsets inside the zip therefore stay right, and the name alone is what
 * gets refused.
 */
const good = { 'SKILL.md': skillMd('New'), 'aaaaaaa.txt': 'out' }
const sized = async (bytes: number) => declareSize(await packZip(good), 'aaaaaaa.txt', bytes)
const renamed = async (to: string) => renameInZip(await packZip(good), 'aaaaaaa.txt', to)

// The two size rows fail at different points. A declared 2 GiB exceeds the 512 MiB limit before
// anything is unpacked; a declared single byte passes that sum and fails only while the three
// bytes of the file are read.
test.each([
  ['climbs out', () => renamed('../evil.txt'), '路径穿越'],
  ['climbs out as on Windows', () => renamed('..\\evil.txt'), '路径穿越'],
  ['names a root', () => renamed('/tmp/xx.txt'), '绝对路径'],
  ['names a drive', () => renamed('C:\\evil.txt'), '绝对路径'],
  [
    'has no skill',
    () => packZip({ 'a/b/SKILL.md': skillMd('Deep'), 'c.txt': '' }),
    '缺少 SKILL.md',
  ],
  [
    'has a folder in place of its instructions',
    () => packZip({ 'SKILL.md/a.txt': '', 'c.txt': '' }),
    '缺少 SKILL.md',
  ],
  ['unpacks to gigabytes', () => sized(2 ** 31), '体积超过上限'],
  ['unpacks to more than it says', () => sized(1), 'too many bytes'],
  ['is no zip', async () => Buffer.from('<html>'), 'not a zip'],
])('a package that %s leaves the installed skill as it was', async (_what, pack, error) => {
  // The notes are in none of the packages, so their survival shows that the old folder was neither
  // replaced nor emptied.
  const { skillService, offer, read, listed, at } = await startSkills({
    '.corvale/skills/draw/SKILL.md': 'mine',
    '.corvale/skills/draw/notes.md': 'my notes',
  })
  const package_url = await offer('draw', await pack())
  const result = await skillService.install({ skill_slug: 'draw', package_url })
  expect(result.error).toContain(error)
  expect([read('draw/SKILL.md'), read('draw/notes.md')]).toEqual(['mine', 'my notes'])
  expect(listed()).toEqual(['draw'])
  expect(existsSync(at('.corvale/evil.txt'))).toBe(false)
})

test('no link is made from a zip, through which a later file would be written', async () => {
  const { skillService, offer, store, at, write, read } = await startSkills()
  write('outside/secret.txt', 'secret')
  // If the link out were made, out/a.txt would be written through it into the outside folder.
  // Since it is left out, out becomes a plain folder within the skill. The renamed entry keeps its
  // nine bytes.
  const files = { 'SKILL.md': skillMd('New'), [`out -> ${at('outside')}`]: '', 'sub/a.txt': 'a' }
  const package_url = await offer(
    'draw',
    renameInZip(await packZip(files), 'sub/a.txt', 'out/a.txt'),
  )
  expect(await skillService.install({ skill_slug: 'draw', package_url })).toEqual({ success: true })
  expect(existsSync(at('outside/a.txt'))).toBe(false)
  expect(existsSync(store('draw/out/secret.txt'))).toBe(false)
  expect(read('draw/out/a.txt')).toBe('a')
})

test('each address on the way to a package must be HTTPS, and none shows its signature', async () => {
  const { skillService, reply, requests } = await startSkills()
  const { hostLog } = await import('../../log/hostLog')
  const logged: unknown[] = []
  for (const level of ['info', 'error'] as const)
    vi.spyOn(hostLog, level).mockImplementation((...words) => void logged.push(...words))
  // The first address is HTTPS and only the redirect is not, so checking the first one alone would
  // let this pass.
  const redirect = () =>
    new Response(null, { status: 302, headers: { location: 'http://127.0.0.1/a.zip' } })
  reply(`${MARKET}/draw.zip`, redirect)
  const package_url = `${MARKET}/draw.zip?signature=secret`
  const result = await skillService.install({ skill_slug: 'draw', package_url })
  expect(result).toEqual({ success: false, error: '只允许 HTTPS 的 package_url' })
  // The second address is missing here: it was refused before any request went to it.
  expect(requests).toEqual([`${MARKET}/draw.zip`])
  // Shows that the spies did catch the log; with nothing logged, the check for the secret would
  // pass without proving anything.
  expect(logged.join()).toContain(`${MARKET}/draw.zip`)
  expect(logged.join()).not.toContain('secret')
})

test('names that Chinese Windows packed are read', async () => {
  const { skillService, offer, read } = await startSkills()
  // These four bytes are not valid UTF-8, so the name can't be read that way. They replace the
  // four letters of aaaa one for one.
  const gbk = Buffer.from([0xba, 0xa3, 0xb1, 0xa8]) // 海报
  const zip = renameInZip(
    await packZip({ 'SKILL.md': skillMd('New'), 'aaaa.txt': 'x' }),
    'aaaa',
    gbk,
  )
  await skillService.install({ skill_slug: 'draw', package_url: await offer('draw', zip) })
  expect(read('draw/海报.txt')).toBe('x')
})

test('the main skill of a bundle comes to the top, and the others stay inside', async () => {
  const { skillService, offer, read, meta } = await startSkills()
  const package_url = await offer('draw', {
    'README.md': 'About',
    'skill/draw/SKILL.md': skillMd('Main'),
    'skill/draw/refs/a.md': 'a',
    'skill/ink/SKILL.md': skillMd('Ink'),
  })
  await skillService.install({ skill_slug: 'draw', package_url })
  // The main skill's other files move up along with its instructions, and its old folder is gone.
  expect([read('draw/refs/a.md'), read('draw/skill/draw')]).toEqual(['a', undefined])
  expect(read('draw/skill/ink/SKILL.md')).toContain('Ink')
  expect(meta('draw')).toMatchObject({ name: 'Main', origin_name: 'Main' })
})

test('work on one skill is done one after the other', async () => {
  const { skillService, offer, listed } = await startSkills()
  const package_url = await offer('draw', good)
  // All four calls start at once. Draw is installed, installed again and then removed, so an empty
  // store at the end shows that the order of asking was kept; the failure of draw_bar doesn't
  // disturb it.
  const answers = await Promise.all([
    skillService.install({ skill_slug: 'draw', package_url }),
    skillService.install({ skill_slug: 'draw_bar', package_url: `${MARKET}/gone.zip` }),
    skillService.install({ skill_slug: 'draw', package_url }),
    skillService.uninstall('draw'),
  ])
  expect(answers.map(({ success }) => success)).toEqual([true, false, true, true])
  expect(listed()).toEqual([])
})

// In the first row draw itself is missing, so the replaced version is put back. In the second the
// new one is already in place and wins. Half-made leftovers never count as a skill.
test.each([
  ['before the new one was there', undefined, 'old'],
  ['while the old one was being removed', 'new', 'new'],
])('a program that was killed %s finds a whole skill', async (_when, present, found) => {
  const { read, listed, write } = await startSkills({
    '.corvale/skills/.replaced.draw/SKILL.md': 'old',
    '.corvale/skills/.staging.draw/SKILL.md': 'half',
    '.corvale/skills/__tmp_draw_x.zip': 'half',
  })
  if (present) write('.corvale/skills/draw/SKILL.md', present)
  const { recoverSkillFolders } = await import('../store/skillFolders')
  recoverSkillFolders()
  expect(read('draw/SKILL.md')).toBe(found)
  expect(listed()).toEqual(['draw'])
})

test('a preview leaves nothing behind', async () => {
  const { skillService, offer, listed, at } = await startSkills()
  const package_url = await offer('draw', { 'x/SKILL.md': 'text' })
  expect(await skillService.previewMdByUrl({ skill_slug: 'draw', package_url })).toEqual({
    success: true,
    content: 'text',
  })
  expect(listed()).toEqual([])
  // Reading the folder would throw if it didn't exist, so this shows that it was used and then
  // emptied.
  expect(readdirSync(at('.corvale/tmp/qf-skill-preview'))).toEqual([])
})

// The package's metadata gives the shown name, but its enabled flag doesn't hide the skill. Slug
// and name differ here, so the name is rewritten during the install, and that must not count as
// the user's change.
test('what a package says of itself neither hides it nor makes it look changed', async () => {
  const { skillService, offer } = await startSkills()
  const package_url = await offer('docx', {
    'SKILL.md': '---\nname: docx\n---\nText',
    '.meta.json': '{"name":"Word","enabled":false}',
  })
  const slug = 'inspiration-pocket'
  expect(await skillService.install({ skill_slug: slug, package_url })).toEqual({ success: true })
  const { [slug]: info } = await skillService.listLocalSkillInfos()
  expect(info).toMatchObject({ name_cn: 'Word' })
  expect(info).not.toHaveProperty('user_modified')
})

test('endless instructions are refused', async () => {
  const { skillService, offer, listed } = await startSkills()
  // Five MiB is far below the limit for a whole package, so it is the separate limit for
  // instructions that refuses this one.
  const package_url = await offer('draw', { 'SKILL.md': 'x'.repeat(5 * 1024 * 1024) })
  const { error } = await skillService.install({ skill_slug: 'draw', package_url })
  expect([error, listed()]).toEqual(['SKILL.md 超过上限 4 MiB', []])
})
