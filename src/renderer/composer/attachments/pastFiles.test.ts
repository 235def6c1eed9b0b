/*
 * Checks that pathOfFile keeps only successful results, by clicking one address through a failed
 * read, a failed save and a success.
 */
import { expect, test, vi } from 'vitest'
import { pathOfFile } from './pastFiles'

test('a past document that could not be read or saved is brought back by the next click', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const file = { ok: true, name: 'report.pdf', mediaType: 'application/pdf', base64: 'eA==' }
  const readAttachment = vi.fn().mockRejectedValueOnce(new Error('busy')).mockResolvedValue(file)
  const savePromptAttachment = vi
    .fn()
    .mockResolvedValueOnce({ success: false, error: 'full' })
    .mockResolvedValue({ success: true, path: '/a/r.pdf', relativePath: 'attachments/r.pdf' })
  vi.stubGlobal('window', { api: { sandbox: { readAttachment }, savePromptAttachment } })
  const click = () => pathOfFile('attachment:7/report.pdf', 'task')
  // readBack swallows the rejected read, so the click falls back to the bare name.
  expect(await click()).toBe('report.pdf')
  await expect(click()).rejects.toThrow('full')
  expect(await click()).toBe('attachments/r.pdf')
  expect(await click()).toBe('attachments/r.pdf')
  // The second and third clicks saved; the fourth was answered from the kept promise.
  expect(savePromptAttachment).toHaveBeenCalledTimes(2)
})
