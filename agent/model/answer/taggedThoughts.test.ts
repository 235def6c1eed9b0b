import { expect, test } from 'vitest'
import { splitThoughts } from './taggedThoughts'

/** What is heard of an answer that comes in pieces. */
function read(model: string, pieces: string[]) {
  const heard = { thought: '', text: '' }
  const { push, end } = splitThoughts(
    model,
    (piece) => void (heard.text += piece),
    (piece) => void (heard.thought += piece),
  )
  pieces.forEach(push)
  end()
  return heard
}

test.each([
  ['<think>Hm, a < b</think>\n\nSo <think> is a tag', 'Hm, a < b', '\n\nSo <think> is a tag'],
  ['\n<think>Cut off </thi', 'Cut off </thi', ''],
  ['<b>Bold</b> <think>', '', '<b>Bold</b> <think>'],
  [' <th', '', ' <th'],
])('%j is the thought %j and the text %j', (answer, thought, text) => {
  for (const pieces of [[answer], [...answer]])
    expect(read('tagged', pieces)).toEqual({ thought, text })
})

test('a model that leaves out the first tag is known by its first answer', () => {
  for (const split of [(text: string) => [text], (text: string) => [...text]]) {
    const say = (text: string) => read(split.toString(), split(text))
    expect(say('A </think> ends it')).toEqual({ thought: '', text: 'A </think> ends it' })
    expect(say('Hm\n</think>\nHi')).toEqual({ thought: '', text: 'Hm\n\nHi' })
    expect(say('Hm\n</think>\nHi')).toEqual({ thought: 'Hm\n', text: '\nHi' })
    expect(say('No thought')).toEqual({ thought: 'No thought', text: 'No thought' })
    expect(say('No thought')).toEqual({ thought: '', text: 'No thought' })
  }
})
