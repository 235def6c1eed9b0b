import { symlinkSync } from 'node:fs'
import { expect, it } from 'vitest'
import { startInFreshHome } from '../../shell/fakeHome'

const { fake, at } = await startInFreshHome({
  'assets/12/a/b.PNG': 'picture',
  'experts/configs/abc.json': '{}',
  'secret.txt': 'secret',
})
symlinkSync(at('secret.txt'), at('assets/12/link.txt'))
symlinkSync(at('assets/12/a/b.PNG'), at('assets/12/inside.png'))
const { registerAppProtocol } = await import('./appScheme')
registerAppProtocol({ 'canvas-asset': at('assets'), experts: at('experts'), pdfjs: '' }, () =>
  at('experts/configs/abc.json'),
)

it.each([
  ['app://canvas-asset/12/a%2Fb.PNG?v=1', 'image/png'],
  ['app://experts/configs/abc.json', 'application/json; charset=utf-8'],
  ['app://chat-artifact/t1/a.json', 'application/json; charset=utf-8'],
  ['app://canvas-asset/12%2F..%2F..%2Fsecret.txt', undefined],
  ['app://canvas-asset/12/link.txt', undefined],
  ['app://canvas-asset/12/inside.png', 'image/png'],
  ['app://experts/configs', undefined],
  ['app://experts', undefined],
  ['app://experts/%E0%A4%A', undefined],
  ['app://pdfjs/cmaps/a.bcmap', undefined],
  ['app://constructor/x', undefined],
])('answers %s with %s', async (url, type) => {
  const response = await fake.fetch(url)
  expect(response.status).toBe(type ? 200 : 404)
  if (type) expect(response.headers.get('content-type')).toBe(type)
})
