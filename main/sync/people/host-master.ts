/** Sends the Host's products, people and settings to the company's other registers. */
export async function syncHostMasterData(): Promise<{ ok: boolean; skipped?: boolean }> {
  // TODO(sync): nothing is sent yet; the registers fetch it once the exchange exists.
  return { ok: false, skipped: true }
}
