/** Only Word itself marks the rows and columns that a table's style colours; the renderer knows no others. */
export function markRows(mount: HTMLElement): void {
  // Within another table, marks would bring the colours of both.
  const tables = mount.querySelectorAll<HTMLTableElement>('table:not(table table)')
  for (const { rows, classList } of tables) {
    const others = Array.from(rows)
    if (others.some(({ className }) => className)) continue
    if (classList.contains('first-row')) others.shift()?.classList.add('first-row')
    for (const [index, row] of others.entries()) {
      if (!classList.contains('no-hband')) row.className = index % 2 ? 'even-row' : 'odd-row'
      if (classList.contains('first-col')) row.cells[0]?.classList.add('first-col')
    }
  }
}
