import type { PageBridge } from '../../../desktop/types'

/**
 * What the program's own page gets beside its line to the main process. It runs in the page, before the page's scripts,
 * as text: nothing outside of it can be used in it.
 */
function extendPage(bridge: PageBridge): void {
  const { invoke, on } = bridge
  const page = window as unknown as Record<string, unknown>
  if (!page.__QUORVO_V653_BRIDGE__) {
    page.__QUORVO_V653_BRIDGE__ = true
    try {
      bridge.expose('quorvoV653', {
        getVersion: () => invoke('v653:app-version', undefined),
        verifyAdminPin: (pin: string) => invoke('v653:verify-admin-pin', { pin }),
        updater: {
          status: () => invoke('v653:updater-status', undefined),
          check: (options = {}) => invoke('v653:updater-check', options),
          download: (options = {}) => invoke('v653:updater-download', options),
          install: (options = {}) => invoke('v653:updater-install', options),
          settings: (patch = {}) => invoke('v653:updater-settings', patch),
          onStatus: (listener: (status: unknown) => void) => on('v653:updater-status', listener),
        },
        backups: {
          list: () => invoke('v653:backups-list', undefined),
          create: () => invoke('v653:backups-create', undefined),
          delete: (ids: unknown, pin: string) => invoke('v653:backups-delete', { ids, pin }),
          deleteAll: (pin: string) => invoke('v653:backups-delete-all', { pin }),
          restore: (id: unknown, pin: string) => invoke('v653:backups-restore', { id, pin }),
          settings: (patch = {}) => invoke('v653:backups-settings', patch),
        },
      })
    } catch (error) {
      console.error('[QuorvoOnline 7.0.0] Falha ao carregar bridge complementar:', error)
    }
  }

  // Another program may hold the keyboard although the person sees the caret in our field.
  document.addEventListener(
    'pointerdown',
    event => {
      const field = (event.target as Element | null)?.closest?.('input, textarea, select, [contenteditable="true"]')
      if (event.isTrusted && field) invoke('ui:restore-input-focus', undefined).catch(() => {})
    },
    true,
  )
}

export const bridgeScript = `(${extendPage})(bridge)`
