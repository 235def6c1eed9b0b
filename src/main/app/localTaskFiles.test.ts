import { chmodSync, mkdirSync, readFileSync, symlinkSync } from 'node:fs'
import { expect, test } from 'vitest'
import { startInFreshHome } from '../../shell/fakeHome'

const { at, fake, shell, write } = await startInFreshHome({
  'data/tasks/t1/site/index.html': '<p>page</p>',
  'data/tasks/t1/site/a b.css': 'p {}',
  'data/tasks/t1/work/report.md': 'report',
  'data/tasks/t1/attachments/sent.png': 'sent',
  'data/tasks/t1/letter.doc': 'letter',
  'data/tasks/t1/table.XLS': 'table',
  'data/tasks/t1/film.mkv': 'film',
  'data/tasks/t1/all.zip': 'packed',
  'data/tasks/moved/sent.png': 'sent',
  'data/auth-store.json': JSON.stringify({
    qf_authData: { token: 'x', userInfo: { userId: 'u' } },
    'qf_chat_sessions:u': { 'cloud:moved': { session_id: 's' } },
  }),
  'data/tasks/t1/run.sh': 'rm',
  'data/tasks/t1/tool': 'rm',
  'secret.txt': 'secret',
})
chmodSync(at('data/tasks/t1/tool'), 0o755)
mkdirSync(at('outside'))
symlinkSync(at('outside'), at('data/tasks/t1/out'))

const { answerSandboxFile } = await import('../services/fileSchemes/answerSandboxFile')
const { sandboxService, setSandboxServiceConfig } = await import('./sandboxService')
const window = shell.windows.create({ title: '', width: 1, height: 1 })
setSandboxServiceConfig({ getMainWindow: () => window })

const ask = async (address: string) => {
  const answer = await answerSandboxFile(new Request(`sandbox-file://${address}`))
  return [answer.status, answer.headers.get('location') ?? (await answer.text())]
}
const HOST = 'local-7431'

// No session is open, as after a restart.
test.each([
  ['html/site/index.html?session=t1', 302, `sandbox-file://${HOST}/site/index.html`],
  [`${HOST}/site/index.html`, 200, '<p>page</p>'],
  [`${HOST}/site/a%20b.css`, 200, 'p {}'],
  ['media/file?p=report.md&session=t1', 200, 'report'],
  ['media/file?p=attachments/sent.png&session=t1&v=3', 200, 'sent'],
  ['media/file?p=letter.doc&session=t1', 200, 'letter'],
  ['media/file?p=table.XLS&session=t1', 200, 'table'],
  ['media/file?p=work/none.md&session=t1', 404, 'Not Found'],
  ['media/file?p=film.mkv&session=t1', 200, 'film'],
  ['media/file?p=all.zip&session=t1', 403, 'Forbidden'],
  ['media/file?p=all.zip&session=t1&download=1', 200, 'packed'],
  // It once had to go on in the cloud.
  ['media/file?p=sent.png&session=moved', 502, '沙箱连接不可用'],
  ['media/file?p=../../../secret.txt&session=t1', 403, 'Forbidden'],
  ['html/none.html?session=t1', 404, 'Not Found'],
  [`${HOST}0/site/index.html`, 400, 'Bad Request'],
  [`${HOST}/site/index.html?session=t2`, 403, 'Forbidden'],
  ['cloud-7431/site/index.html', 403, 'Forbidden'],
])('the page gets %s of a local task with %i', async (address, status, text) => {
  expect(await ask(address)).toEqual([status, text])
})

const folder = at('data/tasks/t1')

test('files of a local task open where they lie, but programs are only shown', async () => {
  fake.calls.length = 0
  for (const name of ['film.mkv', 'run.sh', 'tool'])
    expect(await sandboxService.openExternally(name, 't1')).toEqual({ success: true })
  expect(fake.calls).toEqual([
    ['openPath', `${folder}/film.mkv`],
    ['showItemInFolder', `${folder}/run.sh`],
    ['showItemInFolder', `${folder}/tool`],
  ])
})

test('a file of a local task is saved elsewhere, whatever its type', async () => {
  shell.dialogs.save = async () => at('saved.mkv')
  const saved = await sandboxService.saveFile('/workspace/film.mkv', 't1')
  expect(saved).toEqual({ success: true, filePath: at('saved.mkv') })
  expect(readFileSync(at('saved.mkv'), 'utf8')).toBe('film')
})

test('the page writes into the workspace of a local task, and nowhere else', async () => {
  const put = (name: string) => sandboxService.writeFile(name, 'new', 't1')
  expect(await put('/workspace/notes/a.md')).toEqual({ success: true })
  expect(await sandboxService.readFileContent('notes/a.md', 't1')).toBe('new')
  for (const name of ['../a.md', 'out/a.md', at('secret.txt')])
    expect(await put(name)).toMatchObject({
      success: false,
      error: expect.stringMatching(/^OUTSIDE_CWD/),
    })
})

test('the files of a local task are listed, but not what the user sent', async () => {
  write('data/tasks/t2/attachments/sent.png', '')
  write('data/tasks/t2/a.md', '12')
  expect(await sandboxService.listSandboxFiles({ sessionKey: 't2' })).toEqual([
    { path: '/workspace/a.md', size: '2', modifiedTime: expect.stringMatching(/Z$/) },
  ])
})
