/** What a model's service means when it refuses or fails, whatever its words; it goes along with the failure to the page. */
export type ModelTrouble =
  /** The conversation doesn't fit, even shortened. */
  | 'too_long'
  | 'unpaid'
  | 'rate_limited'
  | 'busy'
  | 'wrong_key'
  | 'unknown_model'
  | 'no_tools'
  | 'no_pictures'
  | 'content_refused'
  | 'unreachable'
  /** The answer stopped in its middle, and couldn't be gone on with. */
  | 'broken_off'
  /** Only the service's own words tell it. */
  | 'unclear'

/** What an agent did without so that its model would answer, and the user is to know of. */
export const MODEL_NOTICES = [
  'pictures_unseen',
  'pictures_left_out',
  'results_left_out',
  'prompt_cut',
  /** There was credit for a short answer alone. */
  'answer_short',
] as const

export type ModelNotice = (typeof MODEL_NOTICES)[number]
