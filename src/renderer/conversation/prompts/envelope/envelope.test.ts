// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { i18n } from '../../../i18n'
import { LANGUAGE_INSTRUCTION } from '../responseLanguage'
import {
  buildExpertInvokeSuffix,
  buildExpertRolePrefix,
  buildLocalExpertInvokeSuffix,
  buildLocalExpertRolePrefix,
} from '../expert'
import { buildRizezEviFindGuide } from '../skillInstallGuide'
import { buildActiveSkillLockPrefix } from '../skillLock'
import {
  extractAttachedFileMarks,
  extractFilesFromSourceBlocks,
  extractImagesFromSourceBlocks,
  parseFileRefsFromText,
  parseUserQueryText,
} from '.'

beforeEach(() => {
  // Fallback names such as 图片 are translated, and the last test leaves the locale changed.
  i18n.global.locale.value = 'zh-CN'
})

const image = (rest: object = {}) => ({ type: 'image', mimeType: 'image/png', ...rest })

test('pictures find their address by name, else by place', () => {
  // The third address decodes to "100% b.png", which the second picture's filename meets in
  // another letter case. The other two pictures go by their place, 0 and 2, so the third address
  // is used twice and the second not at all.
  const addresses = [
    'https://s.test/1.png',
    'https://s.test/2.png',
    'https://s.test/100%25%20b.png?x=1',
  ]
  const blocks = [
    { type: 'text', text: `${addresses.map((url) => `@${url}`).join('\n')}\nwords` },
    image(),
    image({ _meta: { filename: '100% B.png' } }),
    image(),
  ]
  const images = extractImagesFromSourceBlocks(blocks)
  expect(images.map(({ url }) => url)).toEqual([addresses[0], addresses[2], addresses[2]])
  expect(images.map(({ name }) => name)).toEqual(['1.png', '100% B.png', '100% b.png'])
})

test('pictures without address or name show their bytes under a number', () => {
  const names = (...blocks: object[]) =>
    extractImagesFromSourceBlocks(blocks).map((one) => one.name)
  // Numbers appear only when there are several such pictures; the single one below has none, and
  // its extension comes from svg+xml.
  expect(names(image({ data: 'AA' }), image({ data: 'BB' }))).toEqual(['图片-1.png', '图片-2.png'])
  expect(names(image({ data: 'AA', mimeType: 'image/svg+xml' }))).toEqual(['图片.svg'])
  // Neither a local path nor an attachment id gives something to show, so this picture is dropped.
  const kept = [{ type: 'text', text: '@/a.png' }, image({ _meta: { attachmentId: 'x' } })]
  expect(extractImagesFromSourceBlocks(kept)).toEqual([])
  expect(extractImagesFromSourceBlocks(undefined)).toEqual([])
})

test('linked files keep their name and size', () => {
  const link = { type: 'resource_link', uri: 'file:///a.pdf', name: 'a.pdf', size: 3 }
  // A link with no fields still yields an entry, with a translated name and an empty path.
  expect(extractFilesFromSourceBlocks([link, { type: 'resource_link' }])).toEqual([
    { name: 'a.pdf', filePath: 'file:///a.pdf', size: 3 },
    { name: '未知文件', filePath: '' },
  ])
})

// The upload's number and tag are cut from the name. Dots in folders belong to the path, but a
// comma, or Chinese text right after the extension, ends it.
test.each([
  ['@file:///root/uploads/1700000000000-a1b2c3-report.pdf', 'report.pdf', ''],
  ['see @/root/.spindrel/v1.2/b.tar.gz, please', 'b.tar.gz', 'see , please'],
  ['@/a/图.png和b.txt', '图.png', '和b.txt'],
])('%s refers to %s', (text, name, cleanText) => {
  const parsed = parseFileRefsFromText(text)
  expect(parsed).toMatchObject({ cleanText, files: [{ name }] })
  // Only the name is shortened; the path must stay exactly as it was written in the text.
  expect(text).toContain(parsed.files[0]!.filePath)
})

test('attached files are named by their mark or their path', () => {
  // The first mark has no name and takes the end of its path. In the second, &amp;lt; must become
  // &lt; and not <, which shows that decoding happens once.
  const text = [
    'a',
    '<attached_file file_path="C:\\x\\a.txt" />',
    '<ATTACHED_FILE name="b &amp;lt;.txt" path="/b">text</ATTACHED_FILE>',
    'c',
  ].join('\n\n')
  expect(extractAttachedFileMarks(text)).toEqual({
    cleanText: 'a\n\nc',
    files: [
      { name: 'a.txt', filePath: 'C:\\x\\a.txt' },
      { name: 'b &lt;.txt', filePath: '/b' },
    ],
  })
})

test('an envelope gives its message as it stands, and its readable attributes', () => {
  // The empty address is dropped from the encoded list. A > within quotes doesn't end the tag, and
  // 100% is kept although it can't be percent-decoded. The unknown card source, the broken list of
  // names and the empty id must all be left out of the result.
  const images = encodeURIComponent(JSON.stringify(['', 'https://s.test/a.png']))
  const attributes = `expert_name="A > B" card_source="note" card_stage="100%" source_images="${images}" source_image_names="[" expert_id=""`
  expect(parseUserQueryText(`x <user_query ${attributes}> @words\n</user_query> y`)).toEqual({
    content: ' @words\n',
    expertName: 'A > B',
    cardStage: '100%',
    sourceImages: ['https://s.test/a.png'],
  })
})

/**
 * These messages look like parts of the prompt around them, with headings, lines that begin with
 * @, tags and runs of blank lines. The second begins with an address right where attachments
 * stand, and the last is empty.
 */
const WORDS = [
  '### Plan\n@anna\n\n\n<user_story>\nAs <b>Anna</b>\n</user_story>\n\n### Why\n@ben',
  '@https://s.test/own.png what is this?',
  '',
]
test.each(
  WORDS.flatMap((words) => [
    { words, type: 'cloud', role: buildExpertRolePrefix, suffix: buildExpertInvokeSuffix },
    {
      words,
      type: 'local',
      role: buildLocalExpertRolePrefix,
      suffix: buildLocalExpertInvokeSuffix,
    },
  ]),
)('of a whole prompt all that its user typed remains (%j)', ({ words, type, role, suffix }) => {
  // The heading and the @ line inside the description must not be taken for the end of the role or
  // the start of the user's words.
  const desc = 'Draws\n\n### machines\n\n@home'
  const expert = { name: 'Ada', desc, plugin_name: 'ada', skills: ['x'] }
  const around = (locale: 'zh-CN' | 'en-US', who?: typeof expert) => {
    // The locale has to be set before the builders below run, so that their text comes in that
    // language.
    i18n.global.locale.value = locale
    // The order is that of a whole prompt: skill lock, guide, attachments, role, words, suffix.
    // The paths contain spaces, and for the cloud the language instruction follows the role after
    // a single line break.
    return [
      buildActiveSkillLockPrefix('poster', type),
      buildRizezEviFindGuide(type),
      '@https://s.test/a.png\n@/Users/me/My Files/a.png\n@C:/My Files/b.png',
      type === 'cloud' ? `${role(who).trimEnd()}\n${LANGUAGE_INSTRUCTION[locale]}` : role(who),
      words,
      suffix(who),
    ].join('\n\n')
  }
  const prompts = [
    around('zh-CN'),
    around('en-US'),
    around('zh-CN', expert),
    around('en-US', expert),
  ]
  // Parsing starts once all four prompts are built, when the locale is en-US, so the Chinese ones
  // must be recognised whatever language is set.
  expect(prompts.map((prompt) => parseUserQueryText(prompt).content)).toEqual(
    prompts.map(() => words),
  )
})
