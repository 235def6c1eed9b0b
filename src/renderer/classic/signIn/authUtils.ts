import { generateFakeId } from './anonymousId'
import { loadConfig } from './backendAddress'
import { hydrateAuthFromStore } from './hydrate'
import {
  clearAuthData,
  getCurrentTimestamp,
  isLoggedIn,
  loadAuthData,
  loadUserInfo,
  saveUserInfo,
} from './mirrors'
import { refreshUserInfoFromServer } from './refreshUserInfo'
import { getAuthToken } from './request'
import { resolveUserLabel } from './userLabel'
import { getUserInfo, zobrinReply, zobrinRequest } from './zobrin'

export const authUtils = {
  loadConfig,
  loadAuthData,
  clearAuthData,
  saveUserInfo,
  loadUserInfo,
  getAuthToken,
  isLoggedIn,
  hydrateAuthFromStore,
  refreshUserInfoFromServer,
  getUserInfo,
  zobrinReply,
  zobrinRequest,
  generateFakeId,
  getCurrentTimestamp,
  resolveUserLabel,
}
