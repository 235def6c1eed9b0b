// Draws the pictures of the sample collection anew: `node scripts/drawInspirations.mjs`.
import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import puppeteer from 'puppeteer-core'
import { findBrowser } from './lib/browser.mjs'
import { ROOT } from './lib/root.mjs'
import { buildings } from './inspirations/buildings.mjs'
import { interfaces } from './inspirations/interfaces.mjs'
import { landscapes } from './inspirations/landscapes.mjs'
import { letters } from './inspirations/letters.mjs'
import { light } from './inspirations/light.mjs'
import { objects } from './inspirations/objects.mjs'
import { packaging } from './inspirations/packaging.mjs'
import { patterns } from './inspirations/patterns.mjs'
import { plants } from './inspirations/plants.mjs'
import { posters } from './inspirations/posters.mjs'

const SERIES = {
  posters,
  letters,
  patterns,
  buildings,
  objects,
  landscapes,
  plants,
  interfaces,
  packaging,
  light,
}
const FOLDER = path.join(ROOT, 'services/inspirations/pictures')

const browser = await puppeteer.launch({
  executablePath: findBrowser(),
  args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
})
const page = await browser.newPage()
mkdirSync(FOLDER, { recursive: true })
for (const [name, pictures] of Object.entries(SERIES))
  for (const [index, [[width, height], shapes]] of pictures.entries()) {
    await page.setViewport({ width, height })
    await page.setContent(
      `<body style="margin:0"><svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" style="display:block;isolation:isolate">${shapes.flat(9).join('')}</svg>`,
    )
    const picture = await page.screenshot({ type: 'jpeg', quality: 84 })
    writeFileSync(path.join(FOLDER, `${name}-${index + 1}.jpg`), picture)
  }
await browser.close()
