/*
 * Checks what a bus does when its handlers misbehave: when they change the list during an `emit`,
 * and when one of them throws.
 */
import { expect, test, vi } from 'vitest'
import { createEventBus } from './eventBus'

test('changes during an announcement count from the next one', () => {
  const bus = createEventBus()
  const heard: string[] = []
  const late = () => void heard.push('late')
  const leaving = () => void heard.push('leaving')
  // The list starts with three handlers. `late` is added to it behind the counted ones, and `off`
  // then swaps in a new list without either `leaving`, which the running round does not see.
  bus.on('x', () => {
    heard.push('first')
    bus.on('x', late)
    bus.off('x', leaving)
  })
  bus.on('x', leaving)
  bus.on('x', leaving)
  bus.emit('x')
  expect(heard).toEqual(['first', 'leaving', 'leaving'])
  heard.length = 0
  bus.emit('x')
  expect(heard).toEqual(['first', 'late'])
})

test('a handler that fails is told and does not keep the others from hearing', () => {
  const complain = vi.spyOn(console, 'error').mockImplementation(() => {})
  const bus = createEventBus()
  const heard = vi.fn()
  const failure = new Error('broken')
  // Registered first, so that the failure comes before the handler that must still hear.
  bus.on('x', () => {
    throw failure
  })
  bus.on('x', heard)
  bus.emit('x', { page: 'home' })
  expect(heard).toHaveBeenCalledWith({ page: 'home' })
  expect(complain).toHaveBeenCalledWith('[EventBus] x handler error:', failure)
})
