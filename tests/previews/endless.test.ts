import { beforeAll, expect, test } from 'vitest'
import { endlessDrawings } from '../support/endlessDrawings'
import { readPreview } from '../support/readPreview'
import { useStage } from '../support/useStage'
import { serveFiles } from './serveFiles'
import type { Files } from './serveFiles'

const stage = useStage('tests/previews/stage.ts')
const files: Files = {}

beforeAll(async () => {
  await serveFiles(stage.page, files)
  await stage.page.evaluate(() => window.previews.setLocale('zh-CN'))
})

const open = (name: string) => stage.page.evaluate((path) => void window.previews.show(path), name)
const see = (text: string) => expect.poll(() => readPreview(stage.page)).toContain(text)

test.each(endlessDrawings('width="600" height="400"'))(
  'a drawing without end shows as a line, alone and within a text: %s',
  async (kind, svg) => {
    files[`${kind}.svg`] = svg
    files[`${kind}.md`] = `Before ![](${kind}.svg) ![](data:image/svg+xml;base64,${btoa(svg)})`
    await open(`${kind}.svg`)
    await see('图形过于复杂')
    await open(`${kind}.md`)
    await see('Before 图形过于复杂，无法显示 图形过于复杂')
    await stage.page.screenshot()
  },
)
