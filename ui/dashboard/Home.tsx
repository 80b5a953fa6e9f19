import { openScreen } from '../shell/boot/open-screen'
import { isManagement } from '../shell/layout/access'
import { FirstPage } from '../shell/layout/FirstPage'
import { useShell } from '../shell/layout/shell'

const DashboardWorkspace = openScreen(async () => (await import('./DashboardWorkspace')).DashboardWorkspace)

/** Where everybody's day begins. */
export function Home() {
  const { operator } = useShell('operator')
  return isManagement(operator) ? <DashboardWorkspace /> : <FirstPage />
}
