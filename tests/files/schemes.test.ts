/*
 * These tests check how the files of a task reach web content: as media in the program's own page,
 * and as a whole site in a frame with its own origin. The same files are put into a cloud task and
 * a local one, so the tests can run over both keys. The site reports on itself by a message to its
 * parent, which openPage collects. The last test runs code inside one task's frame and expects the
 * other task's data to stay out of reach.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeAll, expect, test, vi } from 'vitest'
import { chatSession } from '../support/chatSession'
import { useProgram } from '../support/useProgram'

/**
 * The two keys stand for the two kinds of task: this one is served on a host that begins with
 * cloud, the next on one that begins with local.
 */
const KEY = 'vue-chat-1734950000000-abc123'
const LOCAL_KEY = 'task-1734950000000-abc123'
const inUse = useProgram()

const svg = (width: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="10"></svg>`

/**
 * The two pictures differ in width, 20 at the root and 30 in the site, so a test can tell which
 * one a relative address found. The script posts the text colour, the picture's width and the host
 * once everything has loaded.
 */
const files = {
  'site/index.html': `<link rel="stylesheet" crossorigin href="style/main.css">
    <img src="picture.svg"><script type="module" crossorigin src="main.js"></script>`,
  'site/style/main.css': 'body { color: rgb(1, 2, 3) }',
  'site/picture.svg': svg(30),
  'site/main.js':
    'onload = () => parent.postMessage([getComputedStyle(document.body).color, document.images[0].naturalWidth, location.host], "*")',
  'picture.svg': svg(20),
  'long.txt': '0123456789',
  'data.json': '{"secret": 1}',
}

beforeAll(async () => {
  // The local task gets its files straight on the disk, whereas the cloud task below gets them
  // through the page's sandbox calls.
  const local = path.join(inUse.program.userData, 'tasks', LOCAL_KEY)
  for (const [name, content] of Object.entries(files)) {
    mkdirSync(path.dirname(path.join(local, name)), { recursive: true })
    writeFileSync(path.join(local, name), content)
  }
  await inUse.program.page.evaluate(
    async (session, given) => {
      // The session is set up before anything is written to it, and the files follow one at a
      // time.
      await window.api.sandbox.initSession(session)
      for (const [path, content] of Object.entries(given))
        await window.api.sandbox.writeFile(path, content, session.sessionKey)
    },
    chatSession(KEY),
    files,
  )
})

/** Shows the web page of a task, and answers what it says of itself. */
const openPage = (key: string) =>
  inUse.program.page.evaluate(
    (session) =>
      new Promise((resolve) => {
        // Listens before the frame is added, so the report can't be missed. The frame is left in
        // the document, where the last test looks for it.
        window.addEventListener('message', ({ data }) => resolve(data), { once: true })
        const frame = document.createElement('iframe')
        frame.src = `sandbox-file://html/site/index.html?session=${session}`
        document.body.append(frame)
      }),
    key,
  )

test.each([KEY, LOCAL_KEY])(
  'a page element loads a picture, and a range of a file, of %s',
  async (key) => {
    const { page } = inUse.program
    const width = await page.evaluate(async (session) => {
      const image = new Image()
      image.src = `sandbox-file://media/file?p=picture.svg&session=${session}`
      // Settles when the picture can be drawn and rejects when it can't be loaded, so the width is
      // not read too early.
      await image.decode()
      return image.naturalWidth
    }, key)
    expect(width).toBe(20)
    const answer = await page.evaluate(async (session) => {
      const address = `sandbox-file://media/file?p=long.txt&session=${session}`
      // Both ends of a byte range count: 2-4 of 0123456789 is 234, and the status for a part of a
      // file is 206.
      const response = await fetch(address, { headers: { range: 'bytes=2-4' } })
      return { status: response.status, text: await response.text() }
    }, key)
    expect(answer).toEqual({ status: 206, text: '234' })
  },
)

test.each([
  [KEY, 'cloud'],
  [LOCAL_KEY, 'local'],
])(
  'a web page of %s finds its own style, script and picture, on an origin of its own',
  async (key, place) => {
    const said = await openPage(key)
    // The key is written in hexadecimal, byte by byte: task- becomes 7461736b2d, so the local host
    // starts with local-7461736b2d. Different keys therefore give different origins.
    const host = `${place}-${Buffer.from(key).toString('hex')}.sandbox-file.localhost`
    expect(said).toEqual(['rgb(1, 2, 3)', 30, host])
  },
)

test('a web page reads no data of another task', async () => {
  const address = (name: string) =>
    `http://media.sandbox-file.localhost/file?p=${name}&session=${LOCAL_KEY}`
  await openPage(KEY)
  // The program's page and frames from earlier tests are listed too, so the cloud frame is picked
  // by its host.
  const frame = await vi.waitUntil(() =>
    inUse.program.page.frames().find((one) => one.url().includes('//cloud-')),
  )
  const read = await frame.evaluate(
    async (data, text) => {
      const element = document.createElement('script')
      element.type = 'module'
      // Module imports across origins need the server's consent. If it is withheld, the script
      // fails as a whole and window.stolen is never set.
      element.textContent = `import data from ${JSON.stringify(data)} with { type: 'json' }
        window.stolen = data`
      const settled = new Promise((resolve) => {
        // Both outcomes end the wait; with onload alone, the expected refusal would leave the test
        // hanging. They are attached before the script is added.
        element.onload = element.onerror = resolve
      })
      document.body.append(element)
      await settled
      // A fetch that is allowed would give the file's text instead, so the comparison below would
      // show what got through.
      const fetched = await fetch(text).then(
        (answer) => answer.text(),
        () => 'refused',
      )
      return [(window as { stolen?: unknown }).stolen ?? 'refused', fetched]
    },
    address('data.json'),
    address('long.txt'),
  )
  expect(read).toEqual(['refused', 'refused'])
})
