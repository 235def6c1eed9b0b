import { expect, it } from 'vitest'
import { createAddresses } from './addresses'
import { pageFile } from './pageFiles'
import { widenPolicy } from './widenPolicy'

const addresses = createAddresses('/app')
addresses.register(['app', 'task-file'])

it.each([
  [
    'file:///app/out/a%20b/index.html?x=1#/home',
    'http://page.localhost/out/a%20b/index.html?x=1#/home',
  ],
  ['app://canvas-asset/12/a%2Fb.png?v=1', 'http://canvas-asset.app.localhost/12/a%2Fb.png?v=1'],
  ['task-file://workspace/', 'http://workspace.task-file.localhost/'],
  ['https://app.localhost.example/x', 'https://app.localhost.example/x'],
])('carries %s there and back', (url, carrier) => {
  expect(addresses.toCarrier(url)).toBe(carrier)
  expect(addresses.fromCarrier(carrier)).toBe(url)
  expect(addresses.isOwn(url) || addresses.isOwn(carrier)).toBe(url !== carrier)
})

it.each([
  ['/out/renderer/index.html', '/app/out/renderer/index.html'],
  ['/config.json', undefined],
  ['/out/%2e%2e/config.json', undefined],
  ['/out/../../etc/passwd', undefined],
  ['/dist/.env', undefined],
  ['/outside/a.js', undefined],
  ['/out/%E0%A4%A', undefined],
])('serves %s from %s', (pathname, file) => {
  expect(pageFile('/app', pathname)).toBe(file)
})

it('lets a policy that names a scheme also name its carrier', () => {
  const page = (policy: string) =>
    `<meta http-equiv="Content-Security-Policy" content="img-src 'self'${policy}; font-src data:">`
  const noSites = { scripts: [], images: [] }
  expect(widenPolicy(page(' app:'), ['app', 'task-file'], noSites)).toBe(
    page(' app: http://app.localhost http://*.app.localhost'),
  )
})

it('lets pages run scripts, and show and read pictures, of the sites that the host names', () => {
  const page = (images: string, scripts: string) =>
    `<meta http-equiv="Content-Security-Policy" content="img-src ${images}'self'; connect-src ${images}'self'; script-src ${scripts}'self'">`
  const sites = { scripts: ['https://a.test'], images: ['http://b.test'] }
  expect(widenPolicy(page('', ''), [], sites)).toBe(page('http://b.test ', 'https://a.test '))
})
