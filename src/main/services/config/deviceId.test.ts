import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

async function deviceIdWith(file: string | undefined) {
  const { at } = await startInFreshHome(file === undefined ? {} : { 'data/.device-id': file })
  const id = (await import('./deviceId')).getDeviceId()
  return { id, stored: readFileSync(at('data/.device-id'), 'utf8') }
}

it('keeps the id that the machine has', async () => {
  expect((await deviceIdWith(' known-id\n')).id).toBe('known-id')
})

it('computes the same id again when the file was lost or emptied', async () => {
  const [first, second] = [await deviceIdWith(undefined), await deviceIdWith(' \n')]
  expect(first.id).toMatch(/^[0-9a-f]{16}$/)
  expect(second).toEqual({ id: first.id, stored: first.id })
})
