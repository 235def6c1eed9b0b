import { isRecord } from '../../../../src/shared/isRecord'
import { reasonIn } from '../../failure/reasons'
import { numbersIn, recordsIn } from './fields'
import type { Fields } from './fields'

/** Some services send arguments as what they mean. */
function withWrittenArguments(call: Fields): Fields {
  const called = isRecord(call.function) ? call.function : {}
  const { arguments: args } = called
  if (!isRecord(args)) return { ...call, function: called }
  return { ...call, function: { ...called, arguments: JSON.stringify(args) } }
}

/** Pictures come beside the text, or in it as Markdown. */
function withPictures({ content, images, ...said }: Fields): Fields {
  const urls = recordsIn(images).flatMap(({ image_url: image }) =>
    isRecord(image) ? image.url : [],
  )
  if (urls.length === 0 || Array.isArray(content)) return { content, ...said }
  return { ...said, content: [content, ...urls.map((url) => `![](${url})`)].join('') }
}

/** Those that answer all at once say "message" where others say "delta". */
function soundChoice({ delta, message, ...choice }: Fields): Fields {
  const said = [delta, message].find(isRecord) ?? {}
  const calls = said.tool_calls && recordsIn(said.tool_calls).map(withWrittenArguments)
  return { ...choice, delta: { ...withPictures(said), tool_calls: calls } }
}

/** A piece of an answer, or the record by which a service counts, keeps alive or fails. */
export function soundCompletion({ error, choices, usage, ...others }: Fields): Fields {
  if (!Array.isArray(choices) && reasonIn({ error, ...others })) return { error, ...others }
  return {
    ...others,
    ...(error != null && { error }),
    choices: recordsIn(choices).map(soundChoice),
    usage: isRecord(usage) ? numbersIn(usage) : undefined,
  }
}
