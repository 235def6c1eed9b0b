/*
 * Runs the task, plan and workspace services against files on disk, in a fresh home that start
 * prepares. Each test lays out its files by paths relative to that home, calls a service, and then
 * looks at both the answer and what is left on disk. Just the date is faked, which fixes the day
 * in new folder names while real timers keep running.
 */
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  symlinkSync,
} from 'node:fs'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TaskTreeNode } from '../../../shared/hostServices'
import { startInFreshHome } from '../../../shell/fakeHome'

const INDEX = 'Corvale/tasks/.task-index.json'

async function start(files: Record<string, string> = {}, home?: string) {
  // The files of a test are spread last, so they can replace the default skill.
  const fresh = await startInFreshHome({ '.corvale/skills/draw/SKILL.md': 'draw', ...files }, home)
  // The services are loaded after the home is ready. The test of the damaged index starts twice
  // and needs the second service to read its own index, not one kept in memory from the first.
  const { taskService } = await import('./taskService')
  const { planService } = await import('./planService')
  const { taskWorkspaceService } = await import('./workspaces/taskWorkspaceService')
  return { ...fresh, taskService, planService, taskWorkspaceService }
}

// Months count from 0, so this is 2 June 2024. Faking setImmediate too would stall the test that
// waits for it.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 5, 2), toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

test('a new folder takes the next number, also after folders that no task has', async () => {
  const { taskService, at } = await start({
    [INDEX]: '{"old": "2024-06-01-task-3"}',
    'Corvale/tasks/2024-05-30-task-7/a.md': '',
  })
  // The index knows number 3, but a folder on disk has 7, so the next is 8.
  const folder = at('Corvale/tasks/2024-06-02-task-8')
  expect(await taskService.getDir('new')).toBe(folder)
  // getDir records the name in the index and leaves making the folder to createDir.
  expect(existsSync(folder)).toBe(false)
  expect(JSON.parse(readFileSync(at(INDEX), 'utf8'))).toEqual({
    old: '2024-06-01-task-3',
    new: '2024-06-02-task-8',
  })
  // An empty id makes folderOf throw, which getDir turns into null.
  expect(await taskService.getDir('')).toBeNull()
})

test('a damaged index is kept aside, and one that can not be read stays as it is', async () => {
  const damaged = await start({ [INDEX]: '{"old": "2024-06-01-ta' })
  // The first lookup of a task reads the index, and that is when the damaged file is moved aside.
  await damaged.taskService.getDir('new')
  const names = readdirSync(damaged.at('Corvale/tasks'))
  const aside = names.find((name) => name.includes('damaged'))!
  expect(readFileSync(damaged.at(`Corvale/tasks/${aside}`), 'utf8')).toBe('{"old": "2024-06-01-ta')

  // A file below the index's own path makes the index a folder, so it exists but can't be read as
  // a file.
  const unreadable = await start({ [`${INDEX}/a`]: '' })
  // Reading throws here instead of starting with an empty index, which would give known tasks new
  // folders.
  expect(await unreadable.taskService.getDir('new')).toBeNull()
  expect(readdirSync(unreadable.at(INDEX))).toEqual(['a'])
})

test('an agent finds skills and settings in its folder, and what the user has there stays', async () => {
  const { taskService, at, write } = await start()
  const folder = (await taskService.getDir('t'))!
  // write takes paths from the home, while getDir gives an absolute one.
  const inFolder = (name: string) => path.join(path.relative(at(''), folder), name)
  write(inFolder('skills/mine.md'), 'mine')
  // A real folder stands where a link has to go.
  write(inFolder('.spindrel/skills/copy.md'), 'old copy')
  write(
    inFolder('.spindrel/settings.json'),
    '{"a": 1, "permissions": {"b": 2, "defaultMode": "x"}}',
  )
  mkdirSync(`${folder}/.claude`)
  // Here a link exists already, but it leads to the wrong place.
  symlinkSync(at('elsewhere'), `${folder}/.claude/skills`)

  // The second round meets the links and settings of the first and must end in the same state.
  for (let times = 0; times < 2; times++) await taskService.createDir('t')
  for (const link of ['.spindrel/skills', '.claude/skills', '.agents/skills'])
    expect(readlinkSync(`${folder}/${link}`)).toBe(at('.corvale/skills'))
  expect(readFileSync(`${folder}/skills/mine.md`, 'utf8')).toBe('mine')
  expect(JSON.parse(readFileSync(`${folder}/.spindrel/settings.json`, 'utf8'))).toEqual({
    a: 1,
    permissions: { b: 2, defaultMode: 'bypassPermissions' },
  })

  await taskService.delete('t')
  expect(existsSync(folder)).toBe(false)
  // Removing the folder has to remove the links in it without following them to the user's skills.
  expect(existsSync(at('.corvale/skills/draw/SKILL.md'))).toBe(true)
  expect(readFileSync(at(INDEX), 'utf8')).toBe('{}')
})

// These ids are empty, start with a dot or contain a separator; joined to the tasks folder, some
// would name that folder, its parent or the index itself.
test.each(['', '.', '..', '.task-index.json', '../secret', 'a\\b'])(
  'deleting the task %j removes nothing',
  async (taskId) => {
    const { taskService, at } = await start({ [INDEX]: '{}', 'Corvale/secret/a.md': '' })
    await taskService.delete(taskId)
    expect(existsSync(at(INDEX)) && existsSync(at('Corvale/secret/a.md'))).toBe(true)
  },
)

test('a folder is listed without what tools keep there, and links lead in circles but not elsewhere', async () => {
  const { taskService, write, at } = await start()
  const folder = (await taskService.getDir('t'))!
  for (const name of ['a.txt', 'B/.git/x', 'B/c.txt', 'node_modules/x.js'])
    write(path.join(path.relative(at(''), folder), name), '12')
  // This leads back to the task's folder, so it is listed as a folder without children instead of
  // being walked again.
  symlinkSync(folder, `${folder}/B/round`)
  // Neither this link nor the next one is listed: the first has no target and the second leads out
  // of the task's folder.
  symlinkSync(at('none'), `${folder}/broken`)
  symlinkSync(at('data'), `${folder}/outside`)
  const told = (nodes: TaskTreeNode[]): unknown[] =>
    nodes.map(({ path: name, children, size }) =>
      children ? [name, told(children)] : [name, size],
    )
  // Folders come first, so B stands before a.txt and round before c.txt. The size 2 is that of the
  // content 12.
  expect(told(await taskService.listFiles('t'))).toEqual([
    [
      'B',
      [
        [path.join('B', 'round'), []],
        [path.join('B', 'c.txt'), 2],
      ],
    ],
    ['a.txt', 2],
  ])
})

test('plans are read, and nothing beside them', async () => {
  const { planService, at } = await start({
    '.spindrel/plans/a.MD': 'plan',
    '.spindrel/plans-old/a.md': 'old',
    'data/app-locale.json': '{"locale": "en-US"}',
  })
  // By its path the link is among the plans, but its target is not, so reading it must fail like
  // reading the target.
  symlinkSync(at('.spindrel/plans-old/a.md'), at('.spindrel/plans/link.md'))
  const read = (name: string) => planService.readFile(at(`.spindrel/${name}`))
  expect(await read('plans/a.MD')).toEqual({ type: 'text', content: 'plan', ext: '.md', size: 4 })
  const illegal = { error: 'Invalid path: only files under the plans directory can be read' }
  expect(await read('plans-old/a.md')).toEqual(illegal)
  expect(await read('plans/link.md')).toEqual(illegal)
  expect(await read('plans/none.md')).toEqual({ error: 'The file does not exist' })
  expect(await read('plans')).toEqual({ error: 'Previewing a directory is not supported' })
})

test('the workspace of a task on this machine goes, and the skills behind its links stay', async () => {
  const { taskWorkspaceService, at, fake } = await start({ 'data/tasks/t/a.md': '' })
  const { prepareSessionWorkspace } = await import('./workspaces/skillLinks')
  prepareSessionWorkspace(at('data/tasks/t'))
  // The skill has to be linked before the cleanup, or the check that it survives would prove
  // nothing.
  expect(readdirSync(at('data/tasks/t/skills'))).toEqual(['draw'])
  const cleanup = (taskId?: string) => taskWorkspaceService.cleanup({ taskId })
  expect(await cleanup('t')).toEqual({ removed: true })
  expect(existsSync(at('.corvale/skills/draw/SKILL.md'))).toBe(true)
  expect(await cleanup('t')).toEqual({ removed: false, reason: '任务工作区不存在' })
  // The message that sanitizeSegment throws comes back as the reason.
  expect(await cleanup('../..')).toEqual({ removed: false, reason: '非法的目录名：../..' })
  expect(await cleanup()).toEqual({ removed: false, reason: '非法的目录名：' })
  expect(fake.calls).toEqual([])
})

test('an agent stops before the folder of its task goes', async () => {
  const { taskWorkspaceService, at } = await start({ 'data/tasks/t/a.md': '' })
  const { setLocalSessions } = await import('../sandbox/coords/localSessions')
  const { providerRegistry } = await import('../sandbox/orchestrator/providerRegistry')
  const steps: unknown[] = []
  // Each step waits one turn of the event loop before it looks at the folder. If cleanup did not
  // await it, the folder could be gone or the step missing from the list.
  const note = (name: string) => async () => {
    await new Promise((resolve) => setImmediate(resolve))
    steps.push([name, existsSync(at('data/tasks/t'))])
  }
  const client = { cancel: note('cancel'), disconnect: note('disconnect') }
  setLocalSessions({ clientFor: () => client } as never)
  providerRegistry.register({ sessionKey: 't', taskType: 'local' })
  expect(await taskWorkspaceService.cleanup({ taskId: 't' })).toEqual({ removed: true })
  expect(steps).toEqual([
    ['cancel', true],
    ['disconnect', true],
  ])
})

test('the folder of a canvas goes by its number alone', async () => {
  const { at } = await start({ 'data/canvas-local/12/a.md': '' })
  const { removeCanvasLocalWorkspace } = await import('./workspaces/canvasWorkspace')
  const remove = (canvasId: unknown) => removeCanvasLocalWorkspace({ canvasId: canvasId as number })
  // The folder 12 exists, but the id is a string here, and just a number is accepted.
  expect(await remove('12')).toEqual({ removed: false, reason: '非法的画布 id：12' })
  expect(await remove(13)).toEqual({ removed: false, reason: '本地工作目录不存在' })
  expect(await remove(12)).toEqual({ removed: true })
  expect(existsSync(at('data/canvas-local/12'))).toBe(false)
})

test('attachments are counted by task, the largest first', async () => {
  const { taskWorkspaceService, at } = await start({
    'data/tasks/small/attachments/a.md': '1',
    'data/tasks/large/attachments/a.md': '12',
    'data/tasks/large/attachments/folder/b.md': '345',
    'data/tasks/none/a.md': '1',
  })
  // An empty attachments folder still counts with zero bytes, while the task none has no such
  // folder and is left out.
  mkdirSync(at('data/tasks/empty/attachments'), { recursive: true })
  // The task large has 2 bytes, not 5, because b.md lies in a subfolder and is not counted.
  expect(await taskWorkspaceService.attachmentUsage()).toEqual([
    { taskId: 'large', bytes: 2, files: 1 },
    { taskId: 'small', bytes: 1, files: 1 },
    { taskId: 'empty', bytes: 0, files: 0 },
  ])
})
