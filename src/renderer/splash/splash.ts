/*
 * Draws the progress the host reports onto the splash page. Updates come by subscription and once
 * by asking for the last one, and both go through apply, which changes the texts an update brings
 * and leaves the others.
 */
import type { SplashApi, SplashUpdate } from '../../shared/splash'

const element = (id: string) => document.getElementById(id)!

function drawBar({ phase, percent }: SplashUpdate): void {
  const bar = element('bar')
  const isFailed = phase === 'failed'
  // Without a percent from 0 up the bar is indeterminate, but a failure always fills it.
  const isKnown = isFailed || (typeof percent === 'number' && percent >= 0)
  bar.classList.toggle('is-failed', isFailed)
  bar.classList.toggle('is-indeterminate', !isKnown)
  // A percent of 140 is drawn as 100%; '' removes the inline width.
  bar.style.width = isFailed ? '100%' : isKnown ? `${Math.min(percent!, 100)}%` : ''
}

function apply(update: SplashUpdate | null): void {
  // There may be no last update yet.
  if (typeof update !== 'object' || !update) return
  const { title, subtitle, caption } = update
  if (typeof title === 'string') element('title').textContent = title
  if (typeof subtitle === 'string') element('subtitle').textContent = subtitle
  if (typeof caption === 'string') {
    element('caption').textContent = caption
    element('caption').hidden = caption === ''
  }
  drawBar(update)
}

const api = (window as { splashAPI?: SplashApi }).splashAPI
if (api) {
  api.onUpdate(apply)
  // An update may have come before the subscription.
  void api.getLastUpdate().then(apply)
  void api.getLogoDataUrl().then((logo) => {
    if (logo) (element('logo') as HTMLImageElement).src = logo
  })
}
