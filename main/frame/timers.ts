/** Work that repeats while the program runs. A failure is logged and never stops the next round. */
export type Timer = { name: string; firstMs: number; everyMs: number; run(): unknown }

export const timers: Timer[] = []
