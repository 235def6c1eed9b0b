/** One identity of an account in one school, as the sign-in gateway lists it. */
export interface RoleItem {
  CorpCode: string | number
  UserId: string | number
  UserName: string
  SchoolName: string
  RoleId: number
  UserLabel?: string
}

/** The backend's user record with the aliases that its many readers look for. */
export interface UserInfo {
  userId: string
  user_id: string
  UserName: string
  username: string
  Nickname: string
  nickname: string
  school_name: string
  SchoolName: string
  schoolCode: string
  role_id: string | number
  avatar: string
  school_logo: string
  avatarUrl: string
  [field: string]: unknown
}

/** The stored sign-in; `expire` is Unix time in seconds. */
export interface AuthData {
  token: string
  expire: number
  userInfo?: UserInfo
}
