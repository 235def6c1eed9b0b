/*
 * Lays out a ZIP file from entries that are already compressed. One pass builds a local header,
 * name and data for each entry, and beside them its record for the list; the list and the end
 * record follow after all the files. Both headers take their shared fields from describe, so they
 * cannot disagree.
 */
import { joinBytes } from '../joinBytes'
import type { PackageEntry } from './readPackageEntries'

interface SizedEntry extends PackageEntry {
  /** Unpacked. */
  size: number
}

const VERSION = 20
const NAMES_ARE_UTF8 = 0x0800

/** Numbers one after the other, each with its length in bytes. */
function record(...fields: [value: number, length: 2 | 4][]): Uint8Array<ArrayBuffer> {
  const view = new DataView(new ArrayBuffer(fields.reduce((sum, [, length]) => sum + length, 0)))
  let at = 0
  for (const [value, length] of fields) {
    if (length === 2) view.setUint16(at, value, true)
    else view.setUint32(at, value, true)
    at += length
  }
  return new Uint8Array(view.buffer)
}

/**
 * These are 26 bytes. With its signature that makes the 30 of a local header; a list record adds a
 * version and 14 more to reach 46.
 */
const describe = (entry: SizedEntry): [number, 2 | 4][] => [
  [VERSION, 2],
  [NAMES_ARE_UTF8, 2],
  [entry.method, 2],
  [0, 4],
  [entry.checksum, 4],
  [entry.packed.length, 4],
  [entry.size, 4],
  [entry.name.length, 2],
  [0, 2],
]

/** A package of what is packed already, which every program reads alike. */
export function writePackage(entries: SizedEntry[]): Uint8Array<ArrayBuffer> {
  const files: Uint8Array[] = []
  const list: Uint8Array[] = []
  let place = 0
  for (const entry of entries) {
    const file = [record([0x04034b50, 4], ...describe(entry)), entry.name, entry.packed]
    const rest = record([0, 2], [0, 2], [0, 2], [0, 4], [place, 4])
    list.push(record([0x02014b50, 4], [VERSION, 2], ...describe(entry)), rest, entry.name)
    files.push(...file)
    // Only after the list record is made, as that needs the place where this file starts: 30 + 5 +
    // 20 bytes put the next one at 55.
    place += file.reduce((sum, { length }) => sum + length, 0)
  }
  const listed = joinBytes(list)
  const end = record(
    [0x06054b50, 4],
    [0, 4],
    [entries.length, 2],
    [entries.length, 2],
    [listed.length, 4],
    [place, 4],
    [0, 2],
  )
  return joinBytes([...files, listed, end])
}
