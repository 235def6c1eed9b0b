/*
 * Gives out signed addresses for the packages of skills and experts, checks them, and zips the
 * files anew at each read. An address carries its expiry and a signature over slug and expiry,
 * which mayRead computes again and compares. Reading checks nothing itself, so a caller must ask
 * mayRead first.
 */
import { createHmac, randomBytes } from 'node:crypto'
import { ZipFile } from 'yazl'
import { findExpertPackage } from '../experts/experts'
import { packExpert } from '../experts/packExpert'
import { findMarketSkill } from './marketSkills'
import type { SkillFiles } from './marketSkills'

const ADDRESS_SECONDS = 2 * 60 * 60

const now = () => Math.floor(Date.now() / 1000)

/** The same files always make the same zip. */
async function pack(files: SkillFiles): Promise<Uint8Array<ArrayBuffer>> {
  const zip = new ZipFile()
  // A zip records a time for each entry; a fixed one keeps the clock out of the bytes.
  for (const [name, text] of Object.entries(files))
    zip.addBuffer(Buffer.from(text), name, { mtime: new Date(0) })
  zip.end()
  const parts: Buffer[] = []
  for await (const part of zip.outputStream) parts.push(part as Buffer)
  return new Uint8Array(Buffer.concat(parts))
}

/** Packages lie at signed addresses, which run out. */
export function createPackages(origin: () => string) {
  // The key lives in memory alone, so addresses end with the process that made them.
  const signingKey = randomBytes(32)
  // The expiry is signed too, so a later one put into the address no longer fits the signature.
  const sign = (slug: string, expires: number) =>
    createHmac('sha256', signingKey).update(`${slug}?${expires}`).digest('hex')

  return {
    address(slug: string, seconds = ADDRESS_SECONDS): string {
      const expires = now() + seconds
      const query = new URLSearchParams({ expires: `${expires}`, signature: sign(slug, expires) })
      return `${origin()}/market/packages/${slug}.zip?${query}`
    },
    mayRead: (slug: string, expires: number, signature?: string) =>
      expires > now() && signature === sign(slug, expires),
    async read(slug: string) {
      // An expert goes before a market skill of the same slug. If there is neither, the answer is
      // undefined, which the route turns into a 404.
      const expert = findExpertPackage(slug)
      const files = expert ? packExpert(expert) : findMarketSkill(slug)?.files
      return files && pack(files)
    },
  }
}

export type Packages = ReturnType<typeof createPackages>
