import { beforeAll, expect, test } from 'vitest'
import { chatSession } from '../support/chatSession'
import { useProgram } from '../support/useProgram'

const KEY = 'vue-chat-1734950000000-abc123'
const inUse = useProgram()

const svg = (width: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="10"></svg>`

beforeAll(async () => {
  const files = {
    'site/index.html': `<link rel="stylesheet" href="style/main.css">
      <img src="picture.svg"><script src="main.js"></script>`,
    'site/style/main.css': 'body { color: rgb(1, 2, 3) }',
    'site/picture.svg': svg(30),
    'site/main.js':
      'onload = () => parent.postMessage([getComputedStyle(document.body).color, document.images[0].naturalWidth, origin], "*")',
    'picture.svg': svg(20),
    'long.txt': '0123456789',
  }
  await inUse.program.page.evaluate(
    async (session, given) => {
      await window.api.sandbox.initSession(session)
      for (const [path, content] of Object.entries(given))
        await window.api.sandbox.writeFile(path, content, session.sessionKey)
    },
    chatSession(KEY),
    files,
  )
})

test('a page element loads a picture of the sandbox, and a range of a file', async () => {
  const { page } = inUse.program
  const width = await page.evaluate(async (key) => {
    const image = new Image()
    image.src = `sandbox-file://media/file?p=picture.svg&session=${key}`
    await image.decode()
    return image.naturalWidth
  }, KEY)
  expect(width).toBe(20)
  const answer = await page.evaluate(async (key) => {
    const address = `sandbox-file://media/file?p=long.txt&session=${key}`
    const response = await fetch(address, { headers: { range: 'bytes=2-4' } })
    return { status: response.status, text: await response.text() }
  }, KEY)
  expect(answer).toEqual({ status: 206, text: '234' })
})

test('a web page of the sandbox finds its own style, script and picture, on an origin of its own', async () => {
  const said = await inUse.program.page.evaluate(
    (key) =>
      new Promise((resolve) => {
        window.addEventListener('message', ({ data }) => resolve(data), { once: true })
        const frame = document.createElement('iframe')
        frame.src = `sandbox-file://html/site/index.html?session=${key}`
        document.body.append(frame)
      }),
    KEY,
  )
  expect(said).toEqual(['rgb(1, 2, 3)', 30, expect.stringContaining('cloud-')])
})
