/** Only Word itself marks the rows and columns that a table's style colours; the renderer knows no others. */
export function markRows(mount: HTMLElement): void {
  for (const { rows, classList } of mount.querySelectorAll('table')) {
    if (Array.from(rows).some(({ className }) => className)) continue
    const start = classList.contains('first-row') ? 1 : 0
    for (const [index, row] of Array.from(rows).entries()) {
      const band = (index - start) % 2 ? 'even-row' : 'odd-row'
      row.className = index < start ? 'first-row' : band
      row.cells[0]?.classList.add('first-col')
    }
  }
}
