import { screens } from '../shell/routes'

/** Whether there is a screen to lead to: what leads to none isn't there either. */
export const hasScreen = (path: string): boolean => screens.some(screen => screen.path === path)
