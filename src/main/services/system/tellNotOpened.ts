import { getMainLocale } from '../config/hostLocale'
import { tMain } from '../config/hostTexts'
import { sendToAllWindows } from '../ipc/push'

/** Without a browser in the system, a click on a link would seem to do nothing. */
export function tellNotOpened(url: string): void {
  const message = tMain(getMainLocale(), 'link.notOpened', { url })
  sendToAllWindows('sandbox:warning', { message })
}
