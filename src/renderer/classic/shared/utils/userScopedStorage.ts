import { createUserStorage } from '../../storage/userStorage'

Object.assign(window, { UserStorage: createUserStorage() })
