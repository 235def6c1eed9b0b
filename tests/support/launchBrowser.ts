import puppeteer from 'puppeteer-core'
import { findBrowser } from '../../src/shell/launch/findBrowser'

/** An ordinary browser, without the program. */
export const launchBrowser = () =>
  puppeteer.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
    defaultViewport: { width: 1100, height: 700 },
  })
