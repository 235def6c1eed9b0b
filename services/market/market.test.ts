/*
 * Tries the skill market end to end against a started workplace: resolving and downloading
 * packages, listing skills, and putting them into sandboxes or taking them out. The tests share
 * one workplace and one user, and those that need a sandbox start a conversation of their own.
 * Faults are set on the workplace to bring about failures on purpose, and the folders on disk are
 * checked beside the replies.
 */
import { existsSync, readFileSync } from 'node:fs'
import { get } from 'node:https'
import path from 'node:path'
import { buffer } from 'node:stream/consumers'
import { beforeEach, expect, test } from 'vitest'
import { connect, createAgentUser } from '../testing/agentClient'
import { startWorkplace } from '../testing/workplace'
import { certificateFile } from './certificate'

const workplace = await startWorkplace()
const user = await createAgentUser(workplace)
// The faults belong to the shared workplace, so one left over would disturb the next test.
beforeEach(() => workplace.faults().reset())

/**
 * Read once the workplace has started. Given as `ca`, it lets the download check the server's
 * certificate instead of switching the check off.
 */
const ca = readFileSync(certificateFile(workplace.dataDir))
const download = (address: string) =>
  new Promise<{ status?: number; body: Buffer }>((resolve, reject) => {
    // The body is collected whatever the status is, since the tests also read the text of
    // refusals. A failure while reading rejects through the second argument of `then`, a failed
    // connection through the `error` event.
    const request = get(address, { ca }, (response) =>
      buffer(response).then((body) => resolve({ status: response.statusCode, body }), reject),
    )
    request.on('error', reject)
  })

const resolve = async (...slugs: string[]) =>
  (await user.ask('skill/resolve', { skill_slugs: slugs })).data.skills

test('a package comes from its address over TLS, until that runs out', async () => {
  // The unknown slug is left out of the answer rather than failing it, so `others` is empty.
  const [skill, ...others] = await resolve('storylens', 'unheard-of')
  expect(others).toEqual([])
  const { status, body } = await download(skill.package_url)
  // A ZIP file starts with the letters `PK`.
  expect([status, body.subarray(0, 2).toString()]).toEqual([200, 'PK'])
  // The address holds for its own skill only: with another slug in it, the rest no longer fits.
  const forged = skill.package_url.replace('storylens', 'idea-salon')
  expect((await download(forged)).status).toBe(403)
  workplace.faults().set({ expiredPackages: 1 })
  const [expired] = await resolve('storylens')
  expect((await download(expired.package_url)).body.toString()).toContain('<Code>AccessDenied')
})

test('the market lists the official skills in both languages', async () => {
  const list = async (query: string) => {
    const address = `${workplace.origin()}/zobrin/quenloft/v1/crv-skill/list?${query}`
    return (await fetch(address, { headers: { authorization: await workplace.signIn() } })).json()
  }
  const all = await list('lang=zh-CN&page=1&page_size=100')
  expect(all.items).toHaveLength(8)
  // `total` counts what matches the filter, not what is on the page: 7 with a page size of 3.
  expect(await list('lang=en-US&category_id=2&page_size=3')).toMatchObject({ total: 7, page: 1 })
  const { items } = await list('lang=en-US&keyword=storyboard')
  expect(items).toMatchObject([{ slug: 'storylens', category_id: 2 }])
})

test('a skill is put into the sandbox and taken out, and its agent works by it', async () => {
  const conversation = await user.converse()
  const { sandbox_id } = conversation
  const folder = path.join(
    workplace.dataDir,
    'sandboxes',
    sandbox_id,
    'files/root/.spindrel/skills',
  )
  expect(existsSync(path.join(folder, 'skill-creator/SKILL.md'))).toBe(true)
  // Without a mode the field is left out altogether. The removal below passes 3.
  const update = (skills: object[], mode?: number) =>
    user.ask('runtime/update', { sandbox_id, skills, ...(mode && { mode }) })

  const [{ package_url }] = await resolve('idea-salon')
  // Only this machine has it, so the request says where its package lies.
  const own = {
    skill_slug: 'my-own',
    package_url: package_url.replace(/^https:\/\/[^/]+/, workplace.origin()),
  }
  // Three cases in one request: a skill known by its slug, one that brings its own address, and
  // one that can't be found. The last is skipped without spoiling the other two.
  const { data } = await update([{ skill_slug: 'storylens' }, own, { skill_slug: 'gone' }])
  expect(data).toMatchObject({ apply_status: 'APPLIED', skipped_slugs: ['gone'] })
  expect(existsSync(path.join(folder, 'my-own/references/roles.md'))).toBe(true)

  const agent = await connect(conversation)
  await agent.load()
  // The lock names the skill inside the prompt's text, and the completed tool call must then carry
  // the same name.
  const text =
    '<active_skill_lock>\nSkill(skill="storylens", args="x")\n</active_skill_lock>\n\nhello'
  await agent.prompt([{ type: 'text', text }])
  const [used] = agent
    .updates('tool_call_update')
    .filter(({ update: one }) => one.status === 'completed')
  expect(JSON.stringify(used)).toContain('<command-name>storylens</command-name>')

  workplace.faults().set({ stuckSkill: 'my-own' })
  // One folder goes and the other is stuck by the fault. The update still counts as applied, so
  // only `cleanup_failed_slugs` tells of the leftover.
  const removal = await update([{ skill_slug: 'storylens' }, own], 3)
  expect(removal.data).toMatchObject({ apply_status: 'APPLIED', cleanup_failed_slugs: ['my-own'] })
  expect(existsSync(path.join(folder, 'storylens'))).toBe(false)
})

test('deliveries go wrong as they are told to', async () => {
  const { sandbox_id } = await user.converse()
  const folder = path.join(
    workplace.dataDir,
    'sandboxes',
    sandbox_id,
    'files/root/.spindrel/skills',
  )
  const deliver = async (slug: string) =>
    (await user.ask('runtime/update', { sandbox_id, skills: [{ skill_slug: slug }] })).data
  // The odd status is used up by the first delivery, while `skipSkill` concerns the second, so
  // both can be set together.
  workplace.faults().set({ applyStatus: { status: 2, times: 1 }, skipSkill: 'storylens' })
  expect((await deliver('idea-salon')).apply_status).toBe(2)
  expect((await deliver('storylens')).skipped_slugs).toEqual(['storylens'])
  // The folder's name then differs from the slug, `Dianma_Chengjin` for `dianma-chengjin`, and it
  // appears only after the reply.
  workplace.faults().set({ oddSkillFolders: true, skillsLandLateMs: 50 })
  expect((await deliver('dianma-chengjin')).apply_status).toBe('APPLIED')
  // Must come right after the reply: it shows that `APPLIED` can arrive before the files do, and
  // the poll then waits for them.
  expect(existsSync(path.join(folder, 'Dianma_Chengjin'))).toBe(false)
  await expect.poll(() => existsSync(path.join(folder, 'Dianma_Chengjin'))).toBe(true)
})

test('a skill that is asked for several times at once is delivered', async () => {
  const { sandbox_id } = await user.converse()
  const skills = [{ skill_slug: 'idea-salon' }]
  // All five go to the same sandbox without waiting for each other.
  const replies = await Promise.all(
    Array.from({ length: 5 }, () => user.ask('runtime/update', { sandbox_id, skills })),
  )
  // Joins the skipped slugs of all replies, so a single skip in any of them fails the test.
  expect(replies.flatMap(({ data }) => data.skipped_slugs)).toEqual([])
})
