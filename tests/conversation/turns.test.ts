import '../support/pageGlobals'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { startWorkplace } from '../../services/testing/workplace'
import { useChatWorkspace } from '../../src/renderer/conversation/workspace/useChatWorkspace'
import { startHostInProcess } from '../support/hostInProcess'

const workplace = await startWorkplace()
const host = await startHostInProcess(workplace)

beforeEach(() => {
  setActivePinia(createPinia())
  host.signInAs('u1')
  workplace.faults().reset()
})

test('a prompt is shown at once, and its answer streams in and ends', async () => {
  const outcomes: string[] = []
  const chat = useChatWorkspace({ sessionId: 'first', onTurnEnd: (end) => outcomes.push(end) })
  const answered = chat.send('/play thinking text:3x4')
  expect(chat.turns).toMatchObject([{ status: 'streaming', blocks: [] }])
  expect(chat.isPrompting.value).toBe(true)
  await answered
  expect(chat.turns).toMatchObject([
    {
      userMessage: { content: '/play thinking text:3x4' },
      status: 'completed',
      blocks: [
        { type: 'thinking', content: '先看看任务的要求，再决定需要哪些文件，最后给出结果。' },
        { type: 'text', content: '0 ··1 ··2 ··' },
      ],
    },
  ])
  expect([chat.isPrompting.value, ...outcomes]).toEqual([false, 'end_turn'])
  await chat.waitForArtifactsReady()
  chat.dispose()
})
