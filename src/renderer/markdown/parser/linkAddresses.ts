import type { MarkdownIt } from 'markdown-it'

/** Chinese has no blanks around an address, without which its words would become a part of it. */
const TOUCHING_RE =
  /[\u0080-\uFFFF](?=www\.|[\w.+-]+@)|(?<=(?:\/\/|www\.|@)[\w.:-]+\w)[\u0080-\uFFFF]/gi
const MAX_LENGTH = 4096
/** Data, in which the search for addresses would take minutes. */
const DATA_RE = new RegExp(`(?<![!-~])[!-~]{${MAX_LENGTH},}`, 'g')
/** All that an address at the start of a text could reach. */
const START_RE = new RegExp(`^\\S{0,${MAX_LENGTH}}`)
const separate = (text: string) =>
  text.replace(DATA_RE, ({ length }) => ' '.repeat(length)).replace(TOUCHING_RE, ' ')

/** Finds the addresses in a text; an agent that writes "run.sh" means the file. */
export function linkAddresses({ linkify }: MarkdownIt): void {
  linkify.add('www.', {
    validate(text, position, { re }) {
      const rest = re.get_relative_proto_validator()
      rest.lastIndex = position
      return rest.exec(text)?.[0].length ?? 0
    },
    normalize: (match) => void (match.url = `http://${match.url}`),
  })
  const test = linkify.test.bind(linkify)
  const match = linkify.match.bind(linkify)
  const matchAtStart = linkify.matchAtStart.bind(linkify)
  linkify.test = (text) => test(separate(text))
  linkify.matchAtStart = (text) => matchAtStart(separate(START_RE.exec(text)![0]))
  linkify.match = (text) => {
    const links = match(separate(text))?.filter(({ url }) => !url.endsWith('.sh'))
    return links?.length ? links : null
  }
}
