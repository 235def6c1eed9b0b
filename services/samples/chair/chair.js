/**
 * Shows a drawing step by step: each click reveals the next SVG part with its list item, and a
 * click after the last step starts again at the first.
 */
const lines = document.querySelectorAll('svg > *')
const steps = document.querySelectorAll('li')
const button = document.querySelector('button')
let drawn = 0

function draw(count) {
  drawn = count
  // The parts and the steps are matched by their order in the page.
  for (const parts of [lines, steps])
    parts.forEach((part, index) => part.classList.toggle('is-drawn', index < count))
  button.textContent = count < steps.length ? '下一步' : '再画一把'
}

button.addEventListener('click', () => draw(drawn < steps.length ? drawn + 1 : 1))
draw(1)
