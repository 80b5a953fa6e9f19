/**
 * Why a message did not leave, without the code in front that programs read. A reason that was mended later still stands
 * beside it, and says nothing any more.
 */
export const reasonOf = ({ status, blocked_reason }: { status: string; blocked_reason: string }): string =>
  status === 'blocked' || status === 'failed' ? blocked_reason.replace(/^[a-z_]+: /, '') : ''
