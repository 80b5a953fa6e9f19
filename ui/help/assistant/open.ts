import { create } from 'zustand'

/** The head shows the button, the layout the window: both begin anew with whoever logs in. */
export const useAssistant = create<{ enabled: boolean; open: boolean }>(() => ({ enabled: false, open: false }))

const launcherId = 'assistant-launcher'

export const launcher = (): HTMLElement | null => document.getElementById(launcherId)
export { launcherId }
