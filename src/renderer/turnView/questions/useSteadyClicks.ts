import type { Ref } from 'vue'

/** The second half of a double click was meant for what stood there before: it is withheld from a new page. */
export function useSteadyClicks(page: Readonly<Ref<number>>): (event: MouseEvent) => void {
  let clickedPage = page.value
  return (event) => {
    if (event.detail < 2) clickedPage = page.value
    else if (clickedPage !== page.value) event.stopPropagation()
  }
}
