import { notAvailableYet } from '../../experts/notAvailableYet'

Object.assign(window, {
  ExpertConfigCache: notAvailableYet(
    'ExpertConfigCache',
    'get',
    'set',
    'invalidate',
    'clearAll',
    'fetchAndCache',
  ),
})
