import type { ModelService, NextReply } from './modelService'

export const TURNS = 20
export const WISH = 'Always use the colour #0a7d5c, and never a serif.'

const page = (length: number, mark: string) => `<h1>${mark}</h1>`.padEnd(length, `${mark} lorem `)

/** What a model does for one message: parallel calls, a long file, broken arguments, a slow start, and hiccups. */
function stepsOf(turn: number): NextReply[] {
  const file = `page-${turn}.html`
  const length = turn === 6 ? 60_000 : 9000
  const write = { name: 'write', args: { file_path: file, content: page(length, `v${turn}`) } }
  return [
    ...(turn === 3 ? [{ refusal: { status: 429, message: 'Slow down' } }] : []),
    ...(turn === 9 ? [{ refusal: { status: 529, message: 'Overloaded' } }] : []),
    ...(turn === 12 ? [{ text: 'I will write the page now', cutAfter: 4 }] : []),
    { thought: 'Hm', text: 'First ', calls: [write, { name: 'glob', args: { pattern: '*' } }] },
    ...(turn === 5 ? [{ call: { name: 'read', args: '{"file_path": ' } }] : []),
    { call: { name: 'read', args: { file_path: file } } },
    { text: `Page ${turn} is done`, startMs: turn === 7 ? 3000 : 0 },
  ]
}

/** Twenty messages to an agent whose model has real limits and moods; answers how each turn ended. */
export async function playAfternoon(
  service: ModelService,
  say: (text: string) => Promise<string>,
): Promise<string[]> {
  service.interject = ({ body }) =>
    JSON.stringify(body).includes('Sum up this conversation for yourself')
      ? { text: 'Some pages were written.' }
      : undefined
  const ends: string[] = []
  for (let turn = 0; turn < TURNS; turn++) {
    service.replies = stepsOf(turn)
    ends.push(await say(turn === 0 ? WISH : `Please make page ${turn}`))
  }
  return ends
}
