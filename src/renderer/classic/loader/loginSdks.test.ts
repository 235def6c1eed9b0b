// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { ensureLegacyLoginSdks } from './loginSdks'

/** Answers for the network once the page has asked for its one script. */
async function answer(type: 'load' | 'error'): Promise<void> {
  await vi.waitFor(() => expect(document.scripts).toHaveLength(1))
  document.scripts[0]!.dispatchEvent(new Event(type))
}

test('a captcha script that the network kept away is fetched again for the next captcha', async () => {
  const getAppConfig = async () => ({ kelmUrl: 'http://gateway.test' })
  Object.assign(window, { api: { getAppConfig } })
  vi.spyOn(document.head, 'append').mockImplementation((script) => {
    // Of no type that would be fetched here.
    document.head.appendChild(Object.assign(script as HTMLScriptElement, { type: 'text/plain' }))
  })

  const lost = expect(ensureLegacyLoginSdks()).rejects.toThrow(
    '加载脚本失败: http://gateway.test/captcha/captcha.js',
  )
  await answer('error')
  await lost

  const found = ensureLegacyLoginSdks()
  Object.assign(window, { VantorCaptcha: class {} })
  await answer('load')
  await found
})
