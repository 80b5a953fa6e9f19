import { push } from '../frame/push'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'

/** Over whatever else is open on this computer; false where its system has no such notices. */
export const notifyOnDesktop = ({
  title,
  body,
  route,
  onClick,
}: {
  title: string
  body: string
  /** Where a press on it leads. */
  route: string
  onClick?(): void
}): boolean =>
  state.desktop.notify({
    title,
    body,
    silent: getSetting('notification_sound_enabled') === '0',
    onClick() {
      // Somebody may have closed the window, and the notice still lies there.
      if (!state.mainWindow || state.mainWindow.destroyed()) return
      state.mainWindow.show()
      if (route) push('navigate:route', route)
      onClick?.()
    },
  })
