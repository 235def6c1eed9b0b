import { createUpdateChecker } from '../../update/updateChecker'

Object.assign(window, createUpdateChecker())
