// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { ChatFileRef, ChatImageRef } from '../chatTurn'
import { reportCanvasExpertChatLog, reportExpertChatLog } from './chatLog'

/**
 * The declared parameters give lastCall its type, so that the tests can read the report as its
 * second item.
 */
const zobrinRequest = vi.fn(async (_path: string, _report: any) => {})
beforeEach(() => {
  // Calls left from an earlier case would break the check that nothing was reported.
  zobrinRequest.mockClear()
  Object.assign(window, { AuthUtils: { zobrinRequest } })
})

/**
 * It has no agentId, so reporting it unchanged is skipped.
 */
const log = { conversationId: 's1', content: 'hi', model: '', isFirst: true }

// The extension is what follows the last dot, and only if something stands before that dot, so
// .env falls back to bin. A picture without one takes its MIME type, where jpeg becomes jpg, and
// then png; an extension of jpeg in the name stays as it is.
test.each<[{ files?: ChatFileRef[]; images?: ChatImageRef[] }, string, string]>([
  [{ files: [{ name: 'README' }] }, 'README', 'bin'],
  [{ files: [{ name: 'a.b.PDF' }] }, 'a.b.PDF', 'pdf'],
  [{ files: [{ name: '.env' }] }, '.env', 'bin'],
  [{ images: [{ name: 'photo.JPEG', url: '' }] }, 'photo.JPEG', 'jpeg'],
  [{ images: [{ name: '', url: '', mimeType: 'image/jpeg' }] }, 'image', 'jpg'],
  [{ images: [{ name: '', url: '' }] }, 'image', 'png'],
])('%j is reported as %s of type %s', async (attached, file_name, file_type) => {
  // An agentId of 0 counts as known, because only undefined is left out.
  await reportExpertChatLog({ ...log, agentId: 0, ...attached })
  const [, report] = zobrinRequest.mock.lastCall!
  expect(report).toMatchObject({
    agent_id: 0,
    message: { attachments: [{ file_name, file_type }] },
  })
})

test('only a known expert of a known conversation is reported, and a failure stays inside', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // These three lack an expert, lack a conversation, and have an id that is not all digits.
  await reportExpertChatLog(log)
  await reportExpertChatLog({ ...log, agentId: 4, conversationId: '' })
  await reportCanvasExpertChatLog({ ...log, agentId: '4b' })
  expect(zobrinRequest).not.toHaveBeenCalled()
  // The rejection is caught inside, so the await below must not throw. The mock still records the
  // call, with ' 42 ' trimmed and turned into a number.
  zobrinRequest.mockRejectedValueOnce(new Error('away'))
  await reportCanvasExpertChatLog({ ...log, agentId: ' 42 ' })
  expect(zobrinRequest.mock.lastCall?.[1]).toMatchObject({ agent_id: 42 })
})
