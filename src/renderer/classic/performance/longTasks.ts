interface LongTask extends PerformanceEntry {
  attribution?: Array<{
    containerType: string
    containerName: string
    containerSrc: string
    containerId: string
  }>
}

const describe = ({ duration, startTime, attribution = [] }: LongTask): string => {
  const places = attribution.map(
    ({ containerType, containerName, containerSrc, containerId }) =>
      `${containerType}:${containerName || containerSrc || containerId}`,
  )
  const time = `${Math.round(duration)}ms  start=${Math.round(startTime)}ms`
  return `[PerfLongTask] ${time}  ${places.join(',')}`
}

/** Writes down what blocks the page for more than 50 ms, where the browser tells. */
export function observeLongTasks(): void {
  try {
    if (PerformanceObserver.supportedEntryTypes?.includes('longtask') === false) return
    new PerformanceObserver((list) => {
      for (const task of list.getEntries()) console.log(describe(task))
    }).observe({ entryTypes: ['longtask'] })
  } catch {}
}
