/*
 * Drives the sandbox service as a whole against a started workplace: opening and restoring
 * sessions, rollback, files, skills, single prompts and changes of user. Tests open sessions under
 * keys of their own and then address files and prompts by these keys, which keeps them apart
 * although they share one service and one signed-in user. Failures are brought about through the
 * faults of the workplace or a replaced fetch. Tests that change the sign-in set it back to u1 at
 * the end, because later ones depend on it.
 */
import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startWorkplace } from '../../services/testing/workplace'
import { authService } from '../../src/main/services/auth/authService'
import { setAuthEntry } from '../../src/main/services/auth/authStore'
import { markAuthExpired } from '../../src/main/services/http/authExpired'
import { getCanvasRuntimeApi } from '../../src/main/services/sandbox/backend/bindingApi'
import { setSandboxRequestConfig } from '../../src/main/services/backend/requestClient'
import {
  disposeSandboxService,
  sandboxService,
  setSandboxAuthConfig,
  setSandboxServiceConfig,
} from '../../src/main/app/sandboxService'
import { installShell } from '../../src/shell'
import { createFakeShell } from '../../src/shell/fake'
import { chatSession } from '../support/chatSession'

const workplace = await startWorkplace()
const { shell, calls } = createFakeShell()
const window = shell.windows.create({ title: '', width: 1, height: 1 })

beforeAll(async () => {
  const token = await workplace.signIn()
  // A fixed token for the service's requests. It doesn't depend on the stored sign-in, so tests
  // can change that entry without cutting the connection to the workplace.
  const getToken = async () => token
  mkdirSync(shell.paths.userData, { recursive: true })
  installShell(shell)
  setAuthEntry('qf_authData', { userInfo: { userId: 'u1' } })
  setSandboxServiceConfig({ getMainWindow: () => window })
  setSandboxAuthConfig({ getToken, getEnterpriseId: async () => '' })
  setSandboxRequestConfig({ apiUrl: `${workplace.origin()}/zobrin`, getToken })
})
// Faults such as checkpointsUnsupported stay on until they are reset, so each test starts without
// them.
beforeEach(() => workplace.faults().reset())
afterAll(disposeSandboxService)

const write = (text: string, key: string) =>
  sandboxService.writeFile('/workspace/plan.md', text, key)
/**
 * Reads by the relative name what write stores under the absolute one. Both mean the same file in
 * /workspace.
 */
const read = (key: string) => sandboxService.readFileContent('plan.md', key)

test('a sandbox goes back to a checkpoint, and the task works on in a new session', async () => {
  const init = chatSession('rollback')
  const { sandboxId, sessionId } = await sandboxService.initSession(init)
  await write('first', 'rollback')
  await sandboxService.prompt('/play text:1', { sessionKey: 'rollback' })
  // The checkpoint may appear some time after the prompt has returned, so the list is polled until
  // it holds exactly one.
  const { checkpointId } = await vi.waitFor(async () => {
    const { versions } = await sandboxService.listCheckpoints({ sandboxId })
    expect(versions).toHaveLength(1)
    return versions[0]!
  })
  // Written after the checkpoint, so reading 'first' later shows that the files really went back.
  await write('second', 'rollback')

  const request = { sandboxId, checkpointId, init }
  // allSettled is needed because the third call is meant to fail. While a rollback runs, an equal
  // request gets the same outcome, but one for another checkpoint is turned away with
  // recreate_in_progress.
  const [outcome, same, other] = await Promise.allSettled([
    sandboxService.recreateSession(request),
    sandboxService.recreateSession(request),
    sandboxService.recreateSession({ ...request, checkpointId: 'other' }),
  ])
  expect(outcome).toMatchObject({ value: { action: 'RESTORED', skillsLost: false } })
  expect(same).toEqual(outcome)
  expect(other).toMatchObject({ reason: { code: 'recreate_in_progress' } })
  expect(await read('rollback')).toBe('first')
  // The sandbox stays the same while its session is a new one, so a session id kept from before a
  // rollback no longer fits.
  const again = await sandboxService.initSession(init)
  expect(again).toMatchObject({ sandboxId, shouldRestore: true })
  expect(again.sessionId).not.toBe(sessionId)
})

test('a backend without checkpoints says so, in the list and on a rollback', async () => {
  const { sandboxId } = await sandboxService.initSession(chatSession('plain'))
  // Switched on after the session is open, so only the checkpoint calls meet it. The list reports
  // the lack as a value, the rollback as an error.
  workplace.faults().set({ checkpointsUnsupported: true })
  expect(await sandboxService.listCheckpoints({ sandboxId })).toEqual({
    versions: [],
    unsupported: true,
  })
  const rollback = sandboxService.recreateSession({ sandboxId, init: chatSession('plain') })
  await expect(rollback).rejects.toMatchObject({ code: 'restore_unsupported' })
})

test('files of the sandbox open with the system, but programs are only shown', async () => {
  await sandboxService.initSession(chatSession('open'))
  // The order counts: the last two shell calls are later read as first plan.md, then setup.sh.
  for (const name of ['plan.md', 'setup.sh']) {
    await sandboxService.writeFile(name, 'text', 'open')
    expect(await sandboxService.openExternally(`/workspace/${name}`, 'open')).toEqual({
      success: true,
    })
  }
  // Both calls return success, so only the shell call tells them apart: the document is opened,
  // the script merely shown in its folder. The local copies get digits in their names, as in
  // plan-123.md.
  const [opened, shown] = calls.slice(-2)
  expect(opened).toEqual(['openPath', expect.stringMatching(/plan-\d+\.md$/)])
  expect(shown).toEqual(['showItemInFolder', expect.stringMatching(/setup-\d+\.sh$/)])
  // The script is still copied in full, even though it isn't opened.
  expect(readFileSync(String(shown![1]), 'utf8')).toBe('text')
  expect(existsSync(path.join(shell.paths.temp, 'corvale-sandbox'))).toBe(true)
})

test('a file of the sandbox is saved where the user says, and a missing one leaves nothing', async () => {
  await sandboxService.initSession(chatSession('save'))
  await write('text', 'save')
  const target = path.join(shell.paths.userData, 'saved.md')
  // Stands in for the user's choice, so both saves below aim at the same path.
  vi.spyOn(shell.dialogs, 'save').mockResolvedValue(target)
  // The missing file has to be tried first. After a successful save the target would exist and the
  // check for leftovers would prove nothing.
  const missing = await sandboxService.saveFile('gone.md', 'save')
  expect(missing).toEqual({ success: false, error: '文件不存在或已被删除' })
  expect(existsSync(target)).toBe(false)
  const saved = await sandboxService.saveFile('plan.md', 'save')
  expect(saved).toEqual({ success: true, filePath: target })
  expect(readFileSync(target, 'utf8')).toBe('text')
})

test('a listing leaves out tool folders, and is empty without a sandbox', async () => {
  await sandboxService.initSession(chatSession('list'))
  await sandboxService.clearSandboxCache()
  await sandboxService.initSession(chatSession('list'))
  // Three files are written and one is listed, since node_modules and .spindrel are left out. The
  // size comes as a string, '4' for the four bytes of "text".
  for (const file of ['a/b/c.txt', 'node_modules/x/index.js', '.spindrel/own.json'])
    await sandboxService.writeFile(file, 'text', 'list')
  const files = await sandboxService.listSandboxFiles({ sessionKey: 'list' })
  expect(files).toMatchObject([{ path: '/workspace/a/b/c.txt', size: '4' }])
  expect(await sandboxService.listSandboxFiles({ sessionKey: 'nobody' })).toEqual([])
  // By default a missing sandbox looks just like an empty one. Callers that must tell them apart
  // set throwOnNotReady and get an error.
  const strict = { sessionKey: 'nobody', throwOnNotReady: true }
  await expect(sandboxService.listSandboxFiles(strict)).rejects.toMatchObject({
    code: 'SANDBOX_NOT_READY',
  })
})

test('a local task without a runtime is found again in the cloud', async () => {
  // The task type stays 'local' throughout. The first opening creates the coordinates that
  // hasSessionCoord then finds, and the second returns to the same session instead of starting
  // another.
  const params = { ...chatSession('local'), taskType: 'local' }
  expect(await sandboxService.hasSessionCoord('local', 'local')).toBe(false)
  const { sessionId } = await sandboxService.initSession(params)
  expect(await sandboxService.hasSessionCoord('local', 'local')).toBe(true)
  expect(await sandboxService.initSession(params)).toMatchObject({ sessionId, shouldRestore: true })
})

test('a local canvas that has to run in the cloud is bound as a cloud canvas', async () => {
  const params = { ...chatSession('canvas-7', 'canvas'), taskType: 'local', forceNew: true }
  const { sessionId, sandboxId } = await sandboxService.initSession(params)
  // The number in the key canvas-7 is the canvas id that the backend is asked for. The binding
  // must say 'cloud' although the task was opened as local.
  expect(await getCanvasRuntimeApi(7)).toEqual({
    sandbox_id: sandboxId,
    corvale_session_id: sessionId,
    runtime_mode: 'cloud',
  })
})

test('skills are added to a sandbox, and removed from it', async () => {
  const { sandboxId: sandbox_id } = await sandboxService.initSession(chatSession('skills'))
  // Without a mode the spread adds nothing, so the field is absent from the request rather than
  // undefined.
  const update = (slugs: string[], mode?: number) =>
    sandboxService.updateRuntime({
      sandbox_id,
      skills: slugs.map((skill_slug) => ({ skill_slug })),
      ...(mode && { mode }),
    })
  // An unknown slug doesn't fail the update: storylens is applied and the other is reported as
  // skipped.
  expect(await update(['storylens', 'unheard-of'])).toMatchObject({
    apply_status: 'APPLIED',
    skipped_slugs: ['unheard-of'],
  })
  // The same request is sent twice. The first changes the sandbox, so the second finds nothing
  // left to apply, which is reported as a status and not as an error.
  expect(await update(['storylens'], 3)).toMatchObject({ apply_status: 'APPLIED' })
  expect(await update(['storylens'], 3)).toMatchObject({ apply_status: 'NOTHING_TO_APPLY' })
})

test('a single prompt is answered, tried again when the agent is away, and refused for good', async () => {
  // One retry after 1 ms is just enough for a stream that fails once with 502.
  const options = { maxRetries: 1, retryDelayMs: 1 }
  const ask = (promptText: string) => sandboxService.runOneShot({ promptText, options })
  workplace.faults().set({ streamStatus: { status: 502, times: 1 } })
  expect(await ask('/play text:2x3')).toMatchObject({ answer: '0 ·1 ·', stopReason: 'end_turn' })
  // The 502 uses up the only retry. The refusal that follows is an answer of the agent, and it
  // reaches the caller as an error with its stopReason.
  workplace.faults().set({ streamStatus: { status: 502, times: 1 } })
  await expect(ask('/play refusal')).rejects.toMatchObject({ stopReason: 'refusal' })
})

test('a single prompt that the agent refuses keeps the reason of the agent', async () => {
  // The real fetch is taken before the spy replaces it. Calling the global one inside the
  // replacement would call the replacement again without end.
  const { fetch } = globalThis
  const requests = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // Only the request that carries the prompt is answered here. Everything before it goes to the
    // workplace, so the session opens normally.
    if (!String(init?.body).includes('session/prompt')) return fetch(url, init)
    // The message alone says little, so the thrown error has to join it with data: "Internal
    // error: no such model".
    const error = { code: -32000, message: 'Internal error', data: 'no such model' }
    return Response.json({ jsonrpc: '2.0', error }, { status: 500 })
  })
  const prompt = sandboxService.runOneShot({ promptText: 'hello' })
  await expect(prompt).rejects.toThrow('Internal error: no such model')
  // Gives the later tests the real fetch back.
  requests.mockRestore()
})

test('a task that is opened twice at once comes back for both', async () => {
  const { sessionId } = await sandboxService.initSession(chatSession('hurry'))
  // The service lets go of the session, so the two openings below must both find it again. Getting
  // the old id twice shows that neither of them started a session of its own.
  await sandboxService.removeSession('hurry')
  const open = () => sandboxService.initSession(chatSession('hurry'))
  const [first, second] = await Promise.all([open(), open()])
  expect([first.sessionId, second.sessionId]).toEqual([sessionId, sessionId])
})

test('an expired sign-in leaves the sessions open, a sign-out closes them', async () => {
  setAuthEntry('qf_authData', { token: 'old', userInfo: { userId: 'u1' } })
  const { sandboxId } = await sandboxService.initSession(chatSession('leaving'))
  // Expiry is reported for the token 'old', the one stored above. The session must survive it, so
  // that the user can go on after signing in again.
  markAuthExpired('test', 'old')
  expect(await sandboxService.getSandboxId('leaving')).toBe(sandboxId)

  // The same user returns with a new token, and the prompt works without opening the session
  // again.
  setAuthEntry('qf_authData', { token: 'new', userInfo: { userId: 'u1' } })
  expect(await sandboxService.prompt('/play text:1', { sessionKey: 'leaving' })).toEqual({
    stopReason: 'end_turn',
  })
  await authService.remove('qf_authData')
  // The sessions may close only after remove has returned, hence the polling for an empty id.
  await vi.waitFor(async () => expect(await sandboxService.getSandboxId('leaving')).toBe(''))
  setAuthEntry('qf_authData', { userInfo: { userId: 'u1' } })
})

test('a session that opens while another user signs in is not left to that user', async () => {
  // Not awaited, so that the user changes while the opening is still under way.
  const opening = sandboxService.initSession(chatSession('overtaken'))
  setAuthEntry('qf_authData', { userInfo: { userId: 'u2' } })
  await expect(opening).rejects.toMatchObject({ code: 'session_superseded' })
  // The rejected opening must leave no sandbox behind under u2, who is signed in at this point.
  expect(await sandboxService.getUserSandboxId()).toBe('')
  setAuthEntry('qf_authData', { userInfo: { userId: 'u1' } })
})

test('a sandbox is alive when both its files and its agent answer', async () => {
  const { dataEndpoint, acpToken, sandboxId, sessionId } = await sandboxService.initSession(
    chatSession('alive'),
  )
  const place = { dataLink: dataEndpoint, token: acpToken, sandboxId, sessionId }
  expect(await sandboxService.checkSandboxAlive(place)).toBe(true)
  // Only the token differs, while the address of the files and both ids stay valid. One wrong part
  // is enough for the answer to be false.
  expect(await sandboxService.checkSandboxAlive({ ...place, token: 'wrong' })).toBe(false)
})
