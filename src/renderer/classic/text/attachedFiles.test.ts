// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { extractAttachedFiles } from './attachedFiles'

test('lists attachments by kind and leaves the rest of the message', () => {
  // The PDF stands before the plain file on purpose, and the images and the nameless video must
  // vanish without an entry.
  const message = [
    'Look at these.',
    '<attached_pdf name="a &amp; b.pdf" path="/tmp/a.pdf">\nignored\n</attached_pdf>',
    '<attached_file name="notes.txt">\nline 1\nline 2\n</attached_file>',
    '<attached_images>\nx\n</attached_images>',
    '<attached_video path="/tmp/nameless.mp4"></attached_video>',
    'Thanks.',
  ].join('\n\n')
  // Entries follow the order of the block kinds, not of the message, so the plain file comes
  // first. A PDF's content is dropped in favour of its path.
  expect(extractAttachedFiles(message)).toEqual({
    strippedText: 'Look at these.\n\nThanks.',
    files: [
      { name: 'notes.txt', content: 'line 1\nline 2', kind: 'file' },
      { name: 'a & b.pdf', content: '', kind: 'pdf', filePath: '/tmp/a.pdf' },
    ],
  })
})

test('a plain file block with further attributes is ordinary text', () => {
  // A plain file's opening tag may carry the name alone; the added path keeps the pattern from
  // matching.
  const text = '<attached_file name="a" path="b">x</attached_file>'
  expect(extractAttachedFiles(text)).toEqual({ strippedText: text, files: [] })
})
