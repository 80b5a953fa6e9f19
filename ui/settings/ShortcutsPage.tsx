import { useShell } from '../shell/layout/shell'
import { useOwnerOnHost } from '../shell/layout/use-owner-on-host'
import { ShortcutsSettings } from '../shell/shortcuts/ShortcutsSettings'

export function ShortcutsPage() {
  const { shortcuts, quickActions, availableQuickActionIds, keepShortcuts } = useShell(
    'shortcuts',
    'quickActions',
    'availableQuickActionIds',
    'keepShortcuts',
  )
  const locked = useOwnerOnHost()
  return (
    <ShortcutsSettings
      locked={locked}
      shortcuts={shortcuts}
      quickActions={quickActions}
      availableQuickActionIds={availableQuickActionIds}
      onSaved={keepShortcuts}
    />
  )
}
