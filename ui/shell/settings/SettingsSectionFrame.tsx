import { Children, createContext, isValidElement, type ReactNode, use, useState } from 'react'

const PanelActive = createContext(true)

/** For a panel while it draws: false when another section of the settings is shown. */
export const isSettingsPanelActive = (): boolean => use(PanelActive)

/**
 * Shows the panels of one section. A child with the attribute "data-settings-panel" belongs to the section of that
 * name: it is made at the first visit and stays, unsaved fields included, while another section is shown.
 */
export function SettingsSectionFrame({ section, children }: { section: string; children: ReactNode }) {
  const [visited, setVisited] = useState<readonly string[]>([section])
  if (!visited.includes(section)) setVisited([...visited, section])

  return Children.map(children, panel => {
    const id = isValidElement<{ 'data-settings-panel'?: string }>(panel) && panel.props['data-settings-panel']
    if (!id) return panel
    if (id !== section && !visited.includes(id)) return null
    return (
      <div className="settings-panel-slot" data-panel-slot={id} hidden={id !== section}>
        <PanelActive value={id === section}>{panel}</PanelActive>
      </div>
    )
  })
}
