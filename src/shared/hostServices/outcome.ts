/** How services that never reject tell a failure. */
export interface Outcome {
  success: boolean
  error?: string
}
