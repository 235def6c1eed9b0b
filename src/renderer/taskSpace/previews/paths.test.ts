import { expect, test } from 'vitest'
import { buildChatArtifactUrl, buildSandboxFileUrl, buildTaskFileUrl } from './addresses'
import { resolveSandboxAssetPath } from './html/resolveSandboxAssetPath'
import { resolveBeside } from './markdown/resolveBeside'
import { normalizeToRelativePath } from './normalizeToRelativePath'
import type { PreviewState } from './types'

test('addresses keep every sign of a path', () => {
  expect(buildSandboxFileUrl('t1', 'docs/a b#.png', 42)).toBe(
    'sandbox-file://media/file?p=docs%2Fa+b%23.png&session=t1&v=42',
  )
  expect(buildChatArtifactUrl('t1', '/workspace/img/x y.png')).toBe(
    'app://chat-artifact/t1/img/x%20y.png',
  )
  expect(buildTaskFileUrl('t 1', 'site/a?b.html')).toBe(
    'sandbox-file://html/site/a%3Fb.html?session=t%201',
  )
})

test.each([
  ['/workspace//report.docx', 'report.docx'],
  ['\\workspace\\a\\b.md', 'a/b.md'],
  ['/workspace', ''],
  ['/workspaces/a.md', '/workspaces/a.md'],
  ['C:\\x\\a.md', 'C:/x/a.md'],
])('%s is previewed as "%s"', (path, relative) =>
  expect(normalizeToRelativePath({ workspaceDir: null } as PreviewState, path)).toBe(relative),
)

test.each([
  ['img/a%20b.png', 'docs/img/a b.png'],
  ['../logo.png', 'logo.png'],
  ['/workspace/x/y.png', 'x/y.png'],
  ['file:///workspace/x.png', 'x.png'],
  ['https://e.x/a.png', undefined],
  ['data:image/png;base64,AA', undefined],
  ['C%23/100%.png', 'docs/C#/100%.png'],
  ['a%2520b.png', 'docs/a%20b.png'],
  ['sandbox:/workspace/img/', 'img/'],
])('a link to %s means %s', (address, path) =>
  expect(
    ['docs/notes.md', 'workspace/docs/notes.md'].map((file) => resolveBeside(file, address)),
  ).toEqual([path, path]),
)

test.each([
  ['site', '../img/a.png?x#y', 'site/img/a.png'],
  ['site', '/img/a.png', 'img/a.png'],
  ['', '/../x.png', 'x.png'],
  ['site', '#top', ''],
])('from "%s", %s opens "%s"', (folder, reference, path) =>
  expect(resolveSandboxAssetPath(folder, reference)).toBe(path),
)
