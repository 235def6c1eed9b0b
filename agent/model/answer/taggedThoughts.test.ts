/*
 * Checks how an answer is split into thought and text, whole or in pieces. The count of answers
 * with only a closing tag is kept per model name for the life of the module, so the order of calls
 * matters within a test, and the tests use different names to stay apart.
 */
import { expect, test } from 'vitest'
import { splitThoughts } from './taggedThoughts'

/** What is heard of an answer that comes in pieces. */
function read(model: string, pieces: string[], isWhole = true) {
  const heard = { thought: '', text: '' }
  const { push, end } = splitThoughts(
    model,
    (piece) => void (heard.text += piece),
    (piece) => void (heard.thought += piece),
  )
  pieces.forEach(push)
  end(isWhole)
  return heard
}

// The second case ends within a closing tag, which is held back until the end and then told as
// thought. The last never gets past a possible opening tag, so it is text.
test.each([
  ['<think>Hm, a < b</think>\n\nSo <think> is a tag', 'Hm, a < b', '\n\nSo <think> is a tag'],
  ['\n<think>Cut off </thi', 'Cut off </thi', ''],
  ['<b>Bold</b> <think>', '', '<b>Bold</b> <think>'],
  [' <th', '', ' <th'],
])('%j is the thought %j and the text %j', (answer, thought, text) => {
  for (const pieces of [[answer], [...answer]])
    expect(read('tagged', pieces)).toEqual({ thought, text })
})

test('a model that leaves out the first tag is known by two answers in a row', () => {
  for (const split of [(text: string) => [text], (text: string) => [...text]]) {
    // The source of the split function serves as model name, which gives each round a count of its
    // own.
    const say = (text: string) => read(split.toString(), split(text))
    expect(say('A </think> ends it')).toEqual({ thought: '', text: 'A </think> ends it' })
    // Two such answers lose the tag but still show as text; they raise the count to 2, and the
    // third is taken for a thought.
    for (const _answer of [1, 2])
      expect(say('Hm\n</think>\nHi')).toEqual({ thought: '', text: 'Hm\n\nHi' })
    expect(say('Hm\n</think>\nHi')).toEqual({ thought: 'Hm\n', text: '\nHi' })
    // An answer that broke off stays a thought and leaves the count as it is.
    expect(read(split.toString(), split('Broken'), false)).toEqual({ thought: 'Broken', text: '' })
    // A whole answer without the tag disproves the guess: it is told again as text, and the count
    // is cleared.
    expect(say('No thought')).toEqual({ thought: 'No thought', text: 'No thought' })
    expect(say('No thought')).toEqual({ thought: '', text: 'No thought' })
  }
})

test.each([
  ['once', 'It ends with\n</think>\n', 1],
  ['as code', 'It ends with\n```\n</think>\n```\n', 3],
  ['beside the first one', 'Hm\n<think>\nWhat?\n</think>\nSo', 3],
])('where the last tag stood in an answer %s, the next one shows once', (model, answer, count) => {
  for (let turn = 0; turn < count; turn++)
    expect(read(model, [answer]).text).toContain(answer.slice(0, 12))
  // Had the earlier answers been counted, Hi would be heard as a thought as well.
  expect(read(model, ['Hi'])).toEqual({ thought: '', text: 'Hi' })
})
