// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { createDrawingPlace } from './createDrawingPlace'

const treeOf = (shapes: string) => {
  const tree = document.createElement('span')
  tree.innerHTML = `<svg>${shapes}</svg>`
  return tree
}

test('a drawing that has grown is shown although the trial of its beginning broke off', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  let trials = 0
  vi.stubGlobal('fetch', async (address: string) => {
    const [, drawing = ''] = decodeURIComponent(address).split('base64,')
    const isBroken = ++trials === 1
    return {
      text: async () => (isBroken ? Promise.reject(new Error('Broken off')) : atob(drawing)),
    }
  })
  const place = createDrawingPlace(document.createElement('div'))
  place.show(treeOf('<use href="#a"/>'))
  await vi.waitFor(() => expect(trials).toBe(1))
  place.show(treeOf('<use href="#a"/><use href="#b"/>'))
  await vi.waitFor(() => expect(place.root.querySelectorAll('use')).toHaveLength(2))
})
