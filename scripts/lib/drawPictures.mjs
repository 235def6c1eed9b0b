/*
 * Renders each picture as an SVG in a single headless browser page and saves a screenshot of it,
 * one after another because they share that page.
 */
import { mkdirSync } from 'node:fs'
import path from 'node:path'
import puppeteer from 'puppeteer-core'
import { findBrowser } from './browser.mjs'

/** Has the browser draw shapes into files; a file's name says in which format. */
export async function drawPictures(pictures) {
  // Chromium refuses to start as root while its sandbox is on.
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  })
  const page = await browser.newPage()
  for (const { file, size, shapes } of pictures) {
    const [width, height] = size
    mkdirSync(path.dirname(file), { recursive: true })
    await page.setViewport({ width, height })
    await page.setContent(
      `<body style="margin:0"><svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" style="display:block;isolation:isolate">${shapes.flat(9).join('')}</svg>`,
    )
    // Only JPEG takes a quality; the browser rejects one for PNG.
    await page.screenshot({ path: file, ...(file.endsWith('.jpg') && { quality: 84 }) })
  }
  await browser.close()
}
