import { useShell } from '../shell/layout/shell'
import { ShortcutsSettings } from '../shell/shortcuts/ShortcutsSettings'

export function ShortcutsPage() {
  const { shortcuts, quickActions, availableQuickActionIds, keepShortcuts } = useShell(
    'shortcuts',
    'quickActions',
    'availableQuickActionIds',
    'keepShortcuts',
  )
  return (
    <ShortcutsSettings
      shortcuts={shortcuts}
      quickActions={quickActions}
      availableQuickActionIds={availableQuickActionIds}
      onSaved={keepShortcuts}
    />
  )
}
