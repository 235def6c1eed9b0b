import { authGuard } from '../../earlierChat/authGuard'

Object.assign(window, { AuthGuard: authGuard })
