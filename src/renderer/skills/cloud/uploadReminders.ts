const SKIP_KEY = 'skill_upload_reminders_skipped'

/** The account's lasting choice to have skills uploaded without being asked. */
export const hasSkippedAllReminders = (): boolean =>
  window.UserStorage?.get<boolean>(SKIP_KEY) === true

export const markSkipAllReminders = (): void => window.UserStorage?.set(SKIP_KEY, true)
