import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { openPocket, scanCode } from '../support/openPocket'
import { pageTasks } from './pageTasks'
import { row } from './statistics'

const PICTURES = 500
const TILE = '.pocket-tile'

/** Somebody who has saved a lot looks through all of it. */
export async function benchPocket(): Promise<void> {
  const place = await createWorkplace()
  place.services.faults.set({ pocketSize: PICTURES })
  const { page, kill } = await launchProgram(place, { networkEnabled: false })
  await page.setViewport({ width: 1440, height: 900 })
  await enterApplication(page, place)
  await openPocket(page)
  await scanCode(page, place.said, 'english')
  await page.waitForSelector(TILE)
  const { longest } = await pageTasks(page, () =>
    page.evaluate(
      async (tile, count) => {
        const list = document.querySelector(tile)!.closest('.pocket-collection')!
        while (document.querySelectorAll(tile).length < count) {
          list.scrollTop += 120
          await new Promise(requestAnimationFrame)
        }
      },
      TILE,
      PICTURES,
    ),
  )
  await kill()
  await place.dispose()
  const value = `${longest.toFixed(0)} ms`
  row(`Pocket of ${PICTURES} pictures, longest task while scrolling`, value, 'at most 50 ms')
}
