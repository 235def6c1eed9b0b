/*
 * Checks that a stored certificate is used again while it is good and made anew otherwise.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { certificateFile, openCertificate } from './certificate'

const YEAR_MS = 365 * 24 * 3_600_000

test('a certificate is kept until it is damaged, or no longer valid by the clock', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'certificate-'))
  const first = await openCertificate(folder)
  expect(await openCertificate(folder)).toEqual(first)

  // Only the certificate is damaged; the key file stays, yet both are replaced.
  writeFileSync(certificateFile(folder), '\0'.repeat(400))
  const second = await openCertificate(folder)
  expect(readFileSync(certificateFile(folder), 'utf8')).toBe(second.cert)

  const now = Date.now()
  // Three years back lies before the certificate's start, which is set one day early; eleven years
  // ahead lies past its ten-year end.
  for (const years of [-3, 11]) {
    vi.spyOn(Date, 'now').mockReturnValue(now + years * YEAR_MS)
    expect(await openCertificate(folder)).not.toEqual(second)
  }
})
