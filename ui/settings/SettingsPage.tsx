import { isHostAdministrator } from '../shell/layout/access'
import { useShell } from '../shell/layout/shell'
import { LocalTerminalSettings484 } from './local/LocalTerminalSettings484'
import { SettingsScreen } from './SettingsScreen'

/** The company's settings for those who answer for it, at its Host; everybody else sets up the computer they sit at. */
export function SettingsPage() {
  const { operator, deviceRole, vertical, notify } = useShell('operator', 'deviceRole', 'vertical', 'notify')
  const mayChangeCompany = isHostAdministrator({ operator, deviceRole, vertical })
  return mayChangeCompany ? <SettingsScreen /> : <LocalTerminalSettings484 notify={notify} />
}
