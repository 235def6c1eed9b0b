/*
 * Pins down how picture addresses are told apart, named and normalised, and how the chat cache's
 * addresses are built from workspace paths.
 */
import { expect, test } from 'vitest'
import { buildChatArtifactImageUrl } from './chatArtifactImage'
import { imageNameOf, isWorkspaceImagePath, mimeFromPath, normalizeImageUrl } from './imageAddress'

// Each row gives an address, whether it is a workspace file, its media type and its name. A drive
// letter looks like a scheme, so `C:/` is no workspace path; a `#` inside a file name must not cut
// the name short.
test.each([
  ['out/chart.PNG?x=1#top', true, 'image/png', 'chart.PNG'],
  ['/workspace/图/a b.svg', true, 'image/svg+xml', 'a b.svg'],
  ['C#.svg', true, 'image/svg+xml', 'C#.svg'],
  ['icon.ico', true, 'image/x-icon', 'icon.ico'],
  ['C:/pictures/a.png', false, 'image/png', 'a.png'],
  ['//host/a.png', false, 'image/png', 'a.png'],
  ['https://example.com/%E5%9B%BE.jpg', false, 'image/jpeg', '图.jpg'],
  ['data:image/png;base64,AA==', false, 'image/png', ''],
])('%s is read from the workspace: %s', (url, isWorkspaceFile, mime, name) => {
  expect(isWorkspaceImagePath(url)).toBe(isWorkspaceFile)
  expect([mimeFromPath(url), imageNameOf(url)]).toEqual([mime, name])
})

test('a path is read as it was meant, an address as it stands', () => {
  expect(normalizeImageUrl('%3Cout/a%20b.png%3E')).toBe('out/a b.png')
  // A percent sign that starts no valid escape leaves the path as it is.
  expect(normalizeImageUrl('100%.png')).toBe('100%.png')
  expect(normalizeImageUrl('sandbox:/workspace/C%23.png')).toBe('/workspace/C#.png')
  expect(normalizeImageUrl('https://example.com/a%20b.png')).toBe('https://example.com/a%20b.png')
})

test("the chat cache's address names any file, and no file without a task", () => {
  // Each segment is encoded by itself, so the slashes between them stay.
  const address = 'app://chat-artifact/t%201/%E5%9B%BE/a%20b.png'
  expect(buildChatArtifactImageUrl('t 1', '/workspace/图/a b.png')).toBe(address)
  expect(buildChatArtifactImageUrl('t1', '/workspace/')).toBe('')
  expect(buildChatArtifactImageUrl('', 'a.png')).toBe('')
})
