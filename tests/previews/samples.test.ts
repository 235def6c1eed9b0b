import { expect, test } from 'vitest'
import { makeSamples } from '../samples/makeSamples'
import { useStage } from '../support/useStage'
import { serveFiles } from './serveFiles'

const stage = useStage('tests/previews/stage.ts')

test('files of all kinds open, and only a film that no browser plays says that it does not', async () => {
  const { page } = stage
  const files = await makeSamples()
  await serveFiles(page, files)
  const failed: string[] = []
  for (const [name, { length }] of Object.entries(files)) {
    await page.evaluate(
      (path, size) => {
        window.previews.sizes[path] = size
        void window.previews.show(path)
      },
      name,
      length,
    )
    await page.waitForFunction(() => !document.querySelector('.is-loading'))
    if (name === 'film.avi') await page.waitForSelector('.is-error')
    if (await page.$('.is-error')) failed.push(name)
  }
  expect(failed).toEqual(['film.avi'])
})
