import { authUtils } from '../../signIn/authUtils'

Object.assign(window, { AuthUtils: authUtils })
