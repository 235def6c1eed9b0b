/*
 * Checks how the runtime's home folder is prepared, on real files below a temporary root: the
 * layout with its deploy patch, the move of sessions from an earlier home, and the mending of the
 * credentials file. Before each test a fake shell is installed over a new root, so the paths that
 * resolveZuvPaths gives lie there and no test sees another's files.
 */
import { mkdirSync, mkdtempSync, readFileSync, readdirSync, statSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { parse } from 'yaml'
import { installShell } from '../../../../shell'
import { createFakeShell } from '../../../../shell/fake'
import { healCredentialRecords, sanitizeCredentialRecords } from './credentialRecords'
import { ensureZuvHomeLayout } from './homeLayout'
import { migrateLegacyZuvHome } from './legacyHome'
import { resolveZuvPaths } from './zuvPaths'

let root: string
beforeEach(() => {
  root = mkdtempSync(path.join(os.tmpdir(), 'home-'))
  installShell(createFakeShell({ root }).shell)
})

function write(name: string, content: string): string {
  const file = path.join(root, name)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, content)
  return file
}

test('the runtime is told of its skills and plug-ins, and nothing is written twice', () => {
  const paths = resolveZuvPaths()
  // The slugs hold one name twice, once with blanks around it, and one that climbs out of the
  // folder. That "draw" comes last in the list below shows that the third was dropped.
  write('.corvale/skill-catalog-cache.json', '{"slugs":["draw"," draw ","../../secret"]}')
  write('.corvale/AGENTS.md', 'Somebody')
  ensureZuvHomeLayout(paths, { webSearchPlugin: 'file:///search.js' })
  const patch = parse(readFileSync(paths.deployPatch, 'utf8')) as Array<Record<string, any>>
  const find = (id: string) => patch.find((item) => item.id === id)
  const { skillsDir } = paths
  const skillDirs: string[] = find('skill-filesystem')!.config.customSkillDirs
  expect(skillDirs[0]).toBe(skillsDir)
  expect(skillDirs).toContain(`${skillsDir}/storylens/skill`)
  expect(skillDirs.at(-1)).toBe(`${skillsDir}/draw/skill`)
  expect(find('web')!.config.searchProvider).toBe('corvale-ostrim')
  const inserted = patch.flatMap(({ insert = [] }) => insert).map(({ id }) => id)
  expect(inserted).toContain('corvale-web-search')
  // No credential plug-in was passed, so the runtime's own one must stay.
  expect(inserted).not.toContain('corvale-credentials')
  expect(readFileSync(paths.agentsMd, 'utf8')).toBe('')

  // The same inode after the second run shows that the file was not replaced by a new one of equal
  // content.
  const { ino } = statSync(paths.deployPatch)
  ensureZuvHomeLayout(paths, { webSearchPlugin: 'file:///search.js' })
  expect(statSync(paths.deployPatch).ino).toBe(ino)
})

test('sessions of the earlier home come along once, and half a copy counts as none', () => {
  const home = path.join(root, '.corvale')
  const legacyHome = path.join(root, 'data/zuv-home')
  const session = 'sessions/task/id/session.v4.jsonl.zstd'
  write(`data/zuv-home/${session}`, 'whole')
  write(`data/zuv-home/${path.dirname(session)}/notes.txt`, 'old')
  write('data/zuv-home/storages/session_projcache/sessions/id.json', '{}')
  // What a crash during an earlier copy leaves.
  write(`.corvale/${session}.copying`, 'wh')
  // The same file is in both homes; the copy must leave the one that is already in the new home.
  write(`.corvale/${path.dirname(session)}/notes.txt`, 'new')
  const migrate = () => migrateLegacyZuvHome({ legacyHome, home })
  expect(migrate()).toEqual({ migrated: true, sessions: 1, projections: 1 })
  expect(readFileSync(path.join(home, session), 'utf8')).toBe('whole')
  // The session and the notes, so the ".copying" file is gone.
  expect(readdirSync(path.join(home, path.dirname(session)))).toHaveLength(2)
  expect(readFileSync(path.join(home, path.dirname(session), 'notes.txt'), 'utf8')).toBe('new')
  expect(migrate()).toMatchObject({ migrated: false, reason: '已迁移过' })
})

/**
 * Gathers the awkward cases: a "plain" outside the records that must stay, a comment after the
 * header, quoted keys, a blank line after the refused record, and a top-level key that ends the
 * section.
 */
const RECORDS = `other:
  plain: 1
records: # keys
  # a note
  "a/b":
    key: 1
  plain:
    key: 2

  'c/d': {}
last: 1`

test('credentials lose the records that the runtime refuses, and the old file stays beside', () => {
  // The blank line goes too, because all that follows a refused record belongs to it until a line
  // stands two blanks from the edge or less.
  const healed = RECORDS.replace('  plain:\n    key: 2\n\n', '')
  expect(sanitizeCredentialRecords(RECORDS)).toMatchObject({
    removedKeys: ['plain'],
    content: healed,
  })
  // With its only record gone, the section is written as an empty map, since a bare "records:"
  // would read as null in YAML.
  expect(sanitizeCredentialRecords('records:\n  x: 1').content).toBe('records: {}')
  // Mending what is already mended changes nothing, so no second backup comes of it.
  expect(sanitizeCredentialRecords(healed).changed).toBe(false)

  const file = write('.credentials.yaml', RECORDS)
  const { backupPath = '' } = healCredentialRecords(root)
  expect(readFileSync(file, 'utf8')).toBe(healed)
  expect(readFileSync(backupPath, 'utf8')).toBe(RECORDS)
  // Neither the group nor others have any right to the backup, which still holds every key.
  expect(statSync(backupPath).mode & 0o077).toBe(0)
})
