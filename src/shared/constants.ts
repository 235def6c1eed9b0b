/** Scene of every conversation; skills are preset and injected for this one scene. */
export const CORVALE_SCENE = 'Corvale'

/** Structure version of the local expert binding and of the prepared expert profile. */
export const LOCAL_EXPERT_BINDING_VERSION = 2

/** Tokens that begin so belong to a user who is not signed in. */
export const ANONYMOUS_TOKEN_PREFIX = 'fakeid-'

export const APP_NAME = 'CRV设计智能体'

/** The page's one message that expects no answer, and the one question that the bridge waits for. */
export const SET_LOCALE_CHANNEL = 'app:setLocale'
export const DEBUG_FLAGS_CHANNEL = 'diag:debugFlagsSync'
