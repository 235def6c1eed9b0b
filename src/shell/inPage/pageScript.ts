import { readFileSync } from 'node:fs'
import { isPlainDrawing } from '../../shared/drawings/isPlainDrawing'
import { createPaintedAddress } from '../../shared/drawings/paintedAddress'
import { VIEW_ORIGIN } from '../schemes/webViews'
import type { KeyRule } from '../types'
import { filePaths } from './filePaths'
import { largeTexts } from './largeTexts'
import { pagePort } from './pagePort'
import type { PortNames } from './pagePort'
import { paintedPictures } from './paintedPictures'
import { schemeAddresses } from './schemeAddresses'
import { stayOnAddress } from './stayOnAddress'
import { translateAddresses } from './translateAddresses'
import { webView } from './webView'
import { windowHabits } from './windowHabits'

interface PageScriptOptions {
  names: PortNames
  schemes: string[]
  blockedKeys: KeyRule[]
  embeddedViews: boolean
  /** The host paints drawings for the page. */
  paintsPictures: boolean
  /** The host decides where the page may go. */
  staysOnAddress: boolean
  bridgeFile?: string
}

const call = (work: (...args: never[]) => unknown, ...args: string[]) =>
  `(${work.toString()})(${args.join(', ')})`

/** For every frame, also those that the page embeds. */
export const frameScript = (schemes: string[]) =>
  call(translateAddresses, call(schemeAddresses, JSON.stringify(schemes)))

/** Has the host paint drawings for the page. */
export const pictureScript = () =>
  call(paintedPictures, call(createPaintedAddress, isPlainDrawing.toString()))

/**
 * The text that runs before a page's own scripts. A bridge file is a plain script that defines
 * `bridge.installBridge(port)`; everything stays in one closure, out of the page's reach.
 */
export function pageScript(options: PageScriptOptions): string {
  const { names, schemes, blockedKeys, embeddedViews, staysOnAddress, bridgeFile } = options
  const bridge = bridgeFile ? readFileSync(bridgeFile, 'utf8') : 'var bridge'
  return `(() => {
${frameScript(schemes)};
const link = ${call(pagePort, JSON.stringify(names), largeTexts.toString())};
if (!link) return;
${call(windowHabits, 'link', JSON.stringify(blockedKeys))};
${staysOnAddress ? call(stayOnAddress) : ''};
${embeddedViews ? call(webView, JSON.stringify(VIEW_ORIGIN)) : ''};
${options.paintsPictures ? pictureScript() : ''};
const port = { ...link.port, pathForFile: ${call(filePaths, 'link')} };
link.tell({ kind: 'ready' });
${bridge}
;bridge?.installBridge(port)
})()`
}
