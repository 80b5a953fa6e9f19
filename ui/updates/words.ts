import type { ToldUpdateState, UpdateStatus } from '../../main/updates/records'

/** What is known so far: pushes tell a part of it, too. */
export type KnownUpdate = Partial<ToldUpdateState>

export const newVersionOf = (update: KnownUpdate): string => update.availableVersion || update.publishedVersion || ''

const told: readonly (UpdateStatus | undefined)[] = [
  'available',
  'published_unavailable',
  'downloading',
  'backup',
  'ready',
  'installing',
  'error',
]

/** Whether there is a newer version that nobody has put away yet. */
export function isWorthTelling(update: KnownUpdate, words: UpdateWords): boolean {
  const { relation, mandatory, status, dismissedVersion } = update
  const version = newVersionOf(update)
  if (relation !== 'newer' || (version && version === dismissedVersion)) return false
  return !!mandatory || told.includes(status) || (status === 'switching' && words.tellsSwitching)
}

export function isUpdateRunning({ status }: KnownUpdate, words: UpdateWords): boolean {
  return (
    (status === 'switching' && words.tellsSwitching) ||
    status === 'checking' ||
    status === 'downloading' ||
    status === 'backup' ||
    status === 'installing'
  )
}

/** How one of the notices puts it. */
export type UpdateWords = {
  heading: string
  titles: Partial<Record<UpdateStatus, string>>
  /** After "A versão 2.1.0". */
  isThere: string
  /** In place of the title, where that is too long for the line. */
  line?: string
  start: string
  busy: string
  page: string
  dismiss: string
  /** Somebody is at work here and sees the program go, and may want to read what is new. */
  tellsSwitching: boolean
}

/** Before anybody has entered. */
export const atTheGate: UpdateWords = {
  heading: 'NOVA VERSÃO DO QUORVOONLINE',
  titles: {
    published_unavailable: 'Nova versão publicada',
    downloading: 'Baixando a atualização',
    backup: 'Criando backup de segurança',
    ready: 'Tudo pronto para atualizar',
    installing: 'Instalando e reabrindo',
    error: 'Atualização aguardando nova tentativa',
  },
  isThere: 'está pronta para você',
  start: 'Atualizar e reabrir',
  busy: 'Aguarde...',
  page: 'Ver detalhes',
  dismiss: 'Fechar aviso',
  tellsSwitching: false,
}

export const atWork: UpdateWords = {
  heading: 'ATUALIZAÇÃO DO QUORVOONLINE',
  titles: {
    published_unavailable: 'Nova versão publicada',
    downloading: 'Baixando atualização',
    backup: 'Criando backup de segurança',
    ready: 'Tudo pronto para atualizar',
    installing: 'Instalando e reabrindo',
    switching: 'Instalando e reabrindo',
    error: 'Atualização precisa de atenção',
  },
  isThere: 'está disponível',
  start: 'Atualizar e reabrir',
  busy: 'Preparando…',
  page: 'Ver atualização',
  dismiss: 'Agora não',
  tellsSwitching: true,
}

/** Where one sells there is less room. */
export const whileSelling: UpdateWords = { ...atWork, line: 'Atualização', start: 'Atualizar', page: 'Ver' }
