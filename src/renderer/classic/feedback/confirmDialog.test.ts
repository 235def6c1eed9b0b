// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { showConfirmDialog } from './confirmDialog'
import type { ConfirmDialogOptions } from '../../ui/feedback'

beforeEach(() => (document.body.innerHTML = ''))

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))
const press = (key: string, init: KeyboardEventInit = {}) =>
  (document.activeElement ?? document.body).dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...init }),
  )
const focus = (action: string) =>
  document.querySelector<HTMLElement>(`[data-action=${action}]`)!.focus()

const cases: Array<[string, Partial<ConfirmDialogOptions>, () => void, boolean]> = [
  ['Enter confirms', {}, () => press('Enter'), true],
  ['Escape cancels', {}, () => press('Escape'), false],
  ['Enter on the cancel button cancels', {}, () => (focus('cancel'), press('Enter')), false],
  [
    'Enter that ends a composition is none',
    {},
    () => (press('Enter', { isComposing: true }), press('Escape')),
    false,
  ],
  [
    'Enter is left to the buttons when cancel comes first',
    { defaultFocus: 'cancel' },
    () => (focus('confirm'), press('Enter'), press('Escape')),
    false,
  ],
]
test.each(cases)('%s', async (_, options, act, answer) => {
  const asked = showConfirmDialog({ message: 'Sure?', ...options })
  await nextFrame()
  act()
  expect(await asked).toBe(answer)
  expect(document.querySelector('[role=dialog]')).toBeNull()
})

test('a key answers the top dialog alone', async () => {
  const answers: boolean[] = []
  const below = showConfirmDialog({ message: 'below' }).then((answer) => answers.push(answer))
  await nextFrame()
  const top = showConfirmDialog({ message: 'top' })
  await nextFrame()
  press('Escape')
  expect(await top).toBe(false)
  expect(answers).toEqual([])
  press('Enter')
  await below
  expect(answers).toEqual([true])
})

test('markup of a message stays text, and its lines stay lines', () => {
  void showConfirmDialog({ message: '<img src=x>\nsecond' })
  const message = document.querySelector('.ui-dialog__body')!
  expect(message.querySelector('img')).toBeNull()
  expect(message.innerHTML).toBe('&lt;img src=x&gt;<br>second')
})
