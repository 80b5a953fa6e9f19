import { state } from '../../frame/state'
import { rootOf } from '../helper/installed'

/** Where the installed versions lie side by side. */
export const updateInstallRoot = (): string => rootOf(state.desktop.folder('executable'))
