// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyState } from '../../handOver/emptyState'
import type { ComposerState } from '../../handOver/types'
import { createPromptComposerEditor } from './createPromptComposerEditor'
import type { PromptComposerEditor } from './createPromptComposerEditor'

/**
 * Name and slug differ in case, so a test can tell which of them ended up in the text.
 */
const skill = (slug: string) => ({ slug, name: slug.toUpperCase() })
const attachment = { id: 'a', type: 'file', name: 'a.txt', size: 1, mediaType: '' } as const
const onChange = vi.fn()
let host: HTMLElement
let editor: PromptComposerEditor

beforeEach(() => {
  vi.clearAllMocks()
  document.body.innerHTML = '<div contenteditable="true"></div>'
  host = document.body.firstElementChild as HTMLElement
  editor = createPromptComposerEditor(host, {
    maxLength: 100,
    // Draws the chip's id in brackets, which makes chips and their places visible in a line's text
    // content.
    renderChip: ({ id }) => Object.assign(document.createElement('b'), { textContent: `(${id})` }),
    onChange,
    onCut: () => {},
    onError(error) {
      // Errors within an update come here instead of to the caller, so they are thrown on to fail
      // the test.
      throw error
    },
  })
})

test('a state comes back as it was put in, mentions as the names of their skills', () => {
  const state: ComposerState = {
    ...emptyState('Use [[skill:logo]] [[skill:x]]\n\nwith\u200B care'),
    skill: skill('poster'),
    attachments: [attachment],
    mentionSkills: [skill('logo')],
  }
  editor.reset(state)
  const lines = [...host.querySelectorAll('p')].map((line) => line.textContent)
  // The mention of x stays text because only logo is among the state's mentionSkills. The
  // zero-width space is dropped on writing.
  expect(lines).toEqual(['(skill)(a)Use (mention:logo) [[skill:x]]', '', 'with care'])
  expect(editor.getState()).toEqual({ ...state, text: 'Use LOGO [[skill:x]]\n\nwith care' })
  // A reset carries the tag for outside changes, which the update listener passes over.
  expect(onChange).not.toHaveBeenCalled()
})

// The text has two spaces, so offset 5 falls between them. 2.7 counts as 2, and 99 ends up behind
// the last character. The attachment in front takes up no offset.
test.each([
  [5, 'Find >< me'],
  [2.7, 'Fi><nd  me'],
  [-5, '><Find  me'],
  [NaN, '><Find  me'],
  [99, 'Find  me><'],
])('a caret at %d stands there', (offset, text) => {
  editor.reset({ ...emptyState('Find  me'), attachments: [attachment] })
  editor.setCaret(offset)
  editor.insertText('><')
  expect(editor.getState().text).toBe(text)
  // Neither the reset nor the moved caret is reported, only the inserted text.
  expect(onChange).toHaveBeenCalledOnce()
})
