/*
 * Builds descriptions of actions that need a PIN: the words to show before and after, and a `run`
 * that sends the request once the PIN is known. Building one sends nothing.
 */
import { rendererApi } from '../../../shell/client'
import type { NoticeType } from '../../../shell/kit/notices/Notice'
import type { Copy } from './copies'

/** What an owner or administrator allows with a PIN. */
export type ProtectedAction = {
  title: string
  description: string
  confirmLabel: string
  danger: boolean
  run(pin: string): Promise<unknown>
  done: string
  doneAs?: NoticeType
}

export const deletion = (place: Copy['place'], ids: Copy['id'][]): ProtectedAction => ({
  title: 'Excluir backups',
  description: 'Somente os backups escolhidos serão excluídos. O banco atual do PDV não será apagado.',
  confirmLabel: 'Excluir backups',
  danger: true,
  // The place completes the channel name: 'local' gives `backup:delete-local`. The ids are those
  // from the moment the action was built.
  run: pin => rendererApi.invoke(`backup:delete-${place}`, { pin, ids, all: false }),
  done: 'Backups selecionados excluídos com segurança.',
})

/**
 * Switching off is the direction marked as danger, and its success is told as a warning.
 */
export const cloudSwitch = (enabled: boolean): ProtectedAction => ({
  title: enabled ? 'Ativar backup Cloud' : 'Desligar backup Cloud',
  description: enabled
    ? 'Os próximos backups poderão ser enviados ao Cloud. O backup local continuará ativo.'
    : 'Novos envios ao Cloud serão interrompidos. Os backups locais continuarão ativos normalmente.',
  confirmLabel: 'Confirmar alteração',
  danger: !enabled,
  run: pin => rendererApi.invoke('backup:cloud-setting', { pin, enabled }),
  done: enabled ? 'Backup Cloud ativado.' : 'Backup Cloud desligado. As cópias locais continuam normalmente.',
  doneAs: enabled ? 'success' : 'warning',
})
