/** Tells the company's other computers who works here and where. */
export async function syncPresenceHeartbeat(): Promise<{ ok: boolean; skipped?: boolean }> {
  // TODO(sync): no presence is sent yet.
  return { ok: false, skipped: true }
}
