/** Shut, open, shut; then open until the next time. */
const STEPS_MS = [120, 240, 120, 3120]

const faces = new Set<Element>()
let timer = 0
let step = 0

function blink(): void {
  const isShut = step % 2 === 0
  for (const face of faces) face.classList.toggle('is-shut', isShut)
  timer = window.setTimeout(blink, STEPS_MS[step])
  step = (step + 1) % STEPS_MS.length
}

/**
 * Lets a face blink, together with all others, until it is told to stop. By a clock: for a running
 * animation the browser draws 60 times a second, through its pauses too, as long as the page is open.
 */
export function letBlink(face: Element): () => void {
  if (faces.size === 0) {
    step = 0
    blink()
  }
  faces.add(face)
  return () => {
    faces.delete(face)
    face.classList.remove('is-shut')
    if (faces.size === 0) clearTimeout(timer)
  }
}
