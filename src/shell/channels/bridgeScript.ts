import { readFileSync } from 'node:fs'
import { pagePort } from './pagePort'
import type { PagePortConfig } from './pagePort'

/**
 * The text that runs before a page's own scripts. A bridge file is a plain script that defines
 * `bridge.installBridge(port)`; everything stays in one closure, out of the page's reach.
 */
export function bridgeScript(config: PagePortConfig, bridgeFile?: string): string {
  const bridge = bridgeFile ? readFileSync(bridgeFile, 'utf8') : 'var bridge'
  return `(() => {
const port = (${pagePort.toString()})(${JSON.stringify(config)})
if (!port) return
${bridge}
;bridge?.installBridge(port)
})()`
}
