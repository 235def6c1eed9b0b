/** The value that this share of the samples does not exceed. */
export function quantile(samples: number[], share: number): number {
  const sorted = samples.toSorted((a, b) => a - b)
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))]!
}

export const median = (samples: number[]) => quantile(samples, 0.5)

export const row = (name: string, value: string, aim: string) =>
  console.log(`${name.padEnd(44)} ${value.padEnd(34)} ${aim}`)
