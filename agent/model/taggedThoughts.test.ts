import { expect, test } from 'vitest'
import { splitThoughts } from './taggedThoughts'

test.each([
  ['<think>Hm, a < b</think>\n\nSo <think> is a tag', 'Hm, a < b', '\n\nSo <think> is a tag'],
  ['\n<think>Cut off </thi', 'Cut off </thi', ''],
  ['<b>Bold</b> <think>', '', '<b>Bold</b> <think>'],
  [' <th', '', ' <th'],
])('%j is the thought %j and the text %j', (answer, thought, text) => {
  for (const pieces of [[answer], [...answer]]) {
    const heard = { thought: '', text: '' }
    const { push, end } = splitThoughts(
      (piece) => void (heard.text += piece),
      (piece) => void (heard.thought += piece),
    )
    pieces.forEach(push)
    end()
    expect(heard).toEqual({ thought, text })
  }
})
