import { expect, test } from 'vitest'
import { endlessDrawings } from '../support/endlessDrawings'
import { useProgram } from '../support/useProgram'

const inUse = useProgram()

async function store(drawing: string): Promise<string> {
  const { page } = inUse.program
  await page.waitForFunction(() => window.AuthUtils?.isLoggedIn())
  const base64 = Buffer.from(drawing).toString('base64')
  const { url } = await page.evaluate(async (content) => {
    const authToken = window.AuthUtils!.getAuthToken!()
    const file = { name: 'picture.svg', base64: content, authToken }
    return window.api.uploadAttachmentToVambo(file)
  }, base64)
  return url
}

const widthOf = (address: string) =>
  inUse.program.page.evaluate(async (src) => {
    const image = Object.assign(new Image(), { src })
    document.body.append(image)
    await image.decode()
    return image.naturalWidth
  }, address)

test('a drawing without end from a server shows as a line, and an honest one as it is', async () => {
  const { page } = inUse.program
  const size = 'width="60" height="40"'
  const honest = `<svg xmlns="http://www.w3.org/2000/svg" ${size}><rect width="9" height="9"/></svg>`
  const addresses = [honest]
  for (const [, drawing] of endlessDrawings(size)) addresses.push(drawing)
  for (const [index, drawing] of addresses.entries()) addresses[index] = await store(drawing)
  // The second time they come from the browser's cache.
  for (let times = 0; times < 2; times++) {
    await page.reload()
    await page.waitForSelector('#sidebar')
    const widths = await Promise.all(addresses.map(widthOf))
    expect(widths).toEqual([60, 480, 480, 480, 480])
    await page.screenshot()
  }
})
