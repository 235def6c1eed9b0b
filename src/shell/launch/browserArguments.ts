import type { Rectangle } from '../types'
import type { HarnessOptions } from './harness'

/** Keeps the browser from calling out and from showing anything of its own. */
const QUIET = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-client-side-phishing-detection',
  '--disable-domain-reliability',
  '--disable-breakpad',
  '--disable-infobars',
  '--hide-crash-restore-bubble',
  '--no-pings',
  '--metrics-recording-only',
  '--password-store=basic',
  '--use-mock-keychain',
  // Otherwise page storage waits up to 5 s, and goes when program and browser end together.
  '--enable-aggressive-domstorage-flushing',
]

/** Features of a browser that an application window has no place for; the last two load pages of their own. */
const UNWANTED_FEATURES = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  'GlobalMediaControls',
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
]

/** The browser may lack the system's language for its own texts; pages shall get it all the same. */
function systemLanguage(): string {
  // Of all that know the language, these rules are there soonest.
  const { locale } = new Intl.PluralRules().resolvedOptions()
  return new Intl.Locale(locale).baseName
}

export interface LaunchOptions {
  profile: string
  harness: HarnessOptions
  switches: ReadonlyMap<string, string | undefined>
}

/** What each launch on the profile needs, also one that only opens another window. */
export function commonArguments({ profile, harness }: LaunchOptions): string[] {
  return [
    `--user-data-dir=${profile}`,
    // The browser does not start as root without it, and root users are ours, not customers.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ...(harness.headless ? ['--headless'] : []),
  ]
}

export function browserArguments(options: LaunchOptions, bounds: Partial<Rectangle>): string[] {
  const { harness, switches } = options
  const disabled = [...(switches.get('disable-features')?.split(',') ?? []), ...UNWANTED_FEATURES]
  const others = [...switches].filter(([name]) => name !== 'disable-features')
  return [
    ...commonArguments(options),
    ...QUIET,
    '--remote-debugging-pipe',
    `--accept-lang=${systemLanguage()}`,
    ...(harness.debuggingPort ? [`--remote-debugging-port=${harness.debuggingPort}`] : []),
    `--disable-features=${disabled.join(',')}`,
    ...others.map(([name, value]) => (value === undefined ? `--${name}` : `--${name}=${value}`)),
    // Elsewhere the profile says where each window stands; this would hold for all of them.
    ...(harness.headless ? [`--window-size=${bounds.width},${bounds.height}`] : []),
  ]
}
