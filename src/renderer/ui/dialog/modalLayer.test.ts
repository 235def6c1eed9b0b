// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { openModalLayer } from './modalLayer'

/**
 * The button gives each place something that can hold the focus.
 */
const add = (className: string) => {
  const element = document.createElement('div')
  element.className = className
  element.innerHTML = '<button></button>'
  document.body.append(element)
  return element
}
const buttonOf = (element: HTMLElement) => element.querySelector('button')!
const outOfReach = () =>
  [...document.body.children]
    .filter((place) => (place as HTMLElement).inert)
    .map((place) => place.className)

let page: HTMLElement
// Which dialogs are open is read from the body's children, so emptying it also clears what an
// earlier test left open.
beforeEach(() => {
  document.body.replaceChildren()
  page = add('page')
  add('toast-container')
})

test('a dialog puts what is behind it out of reach, and gives the focus back', () => {
  buttonOf(page).focus()
  const close = openModalLayer(add('dialog'))
  // Added after the dialog, the menu lies above it and stays in reach.
  add('menu')
  expect(outOfReach()).toEqual(['page'])
  close()
  // A closed layer that stays in the document is made inert itself.
  expect(outOfReach()).toEqual(['dialog'])
  expect(document.activeElement).toBe(buttonOf(page))
})

test('the page stays out of reach until the last of several dialogs is closed', () => {
  const [below, above] = [add('below'), add('above')].map(openModalLayer)
  expect(outOfReach()).toEqual(['page', 'below'])
  // Closing the lower one leaves `above` on top, so nothing comes back into reach yet.
  below!()
  expect(outOfReach()).toEqual(['page', 'below'])
  above!()
  expect(page.inert).toBe(false)
})

test('a dialog that was drawn before rises above the one that is open', () => {
  const lasting = add('lasting')
  openModalLayer(add('prompt'))
  // Opening moves `lasting` to the end of the body, which puts `prompt` before it and so behind
  // it.
  openModalLayer(lasting)
  expect(outOfReach()).toEqual(['page', 'prompt'])
})
