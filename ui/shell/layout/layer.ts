import { create } from 'zustand'

/** What lies over the screen. One at a time. */
export type Layer = 'menu' | 'notices' | 'cash' | 'profile' | 'companies'

/** Apart from the shell's other state: opening the menu draws the menu and nothing else. */
export const useLayer = create<{ open: Layer | null }>(() => ({ open: null }))

export const openLayer = (open: Layer): void => useLayer.setState({ open })
export const closeLayer = (): void => useLayer.setState({ open: null })
export const toggleMenu = (): void => useLayer.setState(({ open }) => ({ open: open === 'menu' ? null : 'menu' }))
