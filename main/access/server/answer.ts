/** An older cloud does not have the route yet: nothing failed. */
export const missingRoute = (error: unknown): boolean =>
  [404, 405].includes((error as { status?: number } | null)?.status ?? 0)
