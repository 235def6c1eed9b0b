// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { router } from '.'

const page = { render: () => null }

test('a page that was given up while it loaded is not taken for the one shown', async () => {
  // The guard sends whoever is signed out to the login page, so a user is stored before the first
  // navigation.
  localStorage.setItem('qf_settings', '{"spindrelUser":{"userId":"u1"}}')
  let finish = (_page: typeof page) => {}
  const load = vi.fn(() => new Promise<typeof page>((resolve) => (finish = resolve)))
  router.addRoute({ path: '/slow', name: 'slow', component: load })
  router.addRoute({ path: '/quick', name: 'quick', component: page })

  // Not awaited, since this navigation stays open until finish hands over the component; the push
  // to /quick overtakes it.
  const givenUp = router.push('/slow')
  await vi.waitFor(() => expect(load).toHaveBeenCalled())
  await router.push('/quick')
  finish(page)
  await givenUp
  expect(document.body.dataset.page).toBe('quick')
})
