interface NavigateEvent extends Event {
  destination: { url: string; sameDocument: boolean }
  downloadRequest: string | null
}

/**
 * These addresses are opened without a request, so the host is never asked about them; each would put
 * an empty or foreign page in place of the application. Runs in the page, as text.
 */
export function stayOnAddress(): void {
  const { navigation } = window as unknown as { navigation: EventTarget }
  navigation.addEventListener('navigate', (event) => {
    const { destination, downloadRequest } = event as NavigateEvent
    const hasNoRequest = /^(about|blob|data|filesystem):/.test(destination.url)
    if (hasNoRequest && downloadRequest === null) event.preventDefault()
  })
}
