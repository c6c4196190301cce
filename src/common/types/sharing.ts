/** Whom a record is shared with: exactly one way to name the person. */
export type ShareTarget = { audio_public_id: string } & (
  { phone: string } | { email: string } | { user_id: string }
)
