import { rendererApi } from '../client'
import { statusRelabels } from './status-relabels'

/** The raw texts of failures between the two processes: nothing for an operator. */
export const rawFailure = /Error invoking remote method|Unhandled Promise Rejection|ERR_[A-Z_]+/i

const friendlyFailure = 'A comunicação não foi concluída. Seus dados foram preservados; tente novamente.'

const quickPaymentCaptions = new Set([
  'dinheiro',
  'pix',
  'pix / maquininha',
  'cartão de débito',
  'cartão de crédito',
  'fiado',
  'cpf/cnpj na nota',
  'abrir gaveta',
  'receber',
  'finalizar venda',
])

const bodyMarks: Record<string, string> = {
  'v653-front-cashier': '.pos-page-v7',
  'v653-dashboard': '.dashboard-workspace419',
  'v653-settings': '.settings-grid-v356',
}

type Root = Document | Element

/**
 * Puts right what stands on the page outside the application: start-up and recovery messages. The application's own
 * screens belong to React and are left alone, but for marks on the payment buttons.
 */
export function polishPage(roots: readonly Root[] = [document]): void {
  for (const [mark, sign] of Object.entries(bodyMarks)) {
    document.body.classList.toggle(mark, !!document.querySelector(sign))
  }
  document.querySelector('.dashboard-command-hero-v1080')?.classList.add('v653-dashboard-hero')
  for (const root of roots) {
    replaceRawFailures(root)
    relabelStatusWords(root)
    void refreshVersionText(root)
    markQuickPaymentButtons(root)
  }
}

function replaceRawFailures(root: Root): void {
  for (const element of leaves(root, '[role="alert"],.login-error,.render-error-card p,.v653-friendly-error')) {
    const raw = element.textContent ?? ''
    if (element.dataset.v653Friendly || !rawFailure.test(raw)) continue
    element.dataset.v653Friendly = '1'
    element.title = raw
    element.textContent = friendlyFailure
    element.classList.add('v653-friendly-error')
  }
}

function relabelStatusWords(root: Root): void {
  for (const element of leaves(root, 'span,small,b,strong,p,button,option,label,th,td')) {
    if (element.closest('code, pre')) continue
    const text = element.textContent ?? ''
    const word = text.trim()
    const label = Object.hasOwn(statusRelabels, word.toLowerCase()) && statusRelabels[word.toLowerCase()]
    if (label && label !== word) element.textContent = text.replace(word, label)
  }
}

const oldVersion = /\bQuorvoOnline\s+v?5\.0\b/gi
let version: Promise<string> | undefined

/** Names the installed version where a text still names an old one. */
async function refreshVersionText(root: Root): Promise<void> {
  const outdated = () =>
    leaves(root, 'span,small,p,div,strong').filter(element => element.textContent?.search(oldVersion) !== -1)
  if (outdated().length === 0) return
  version ??= askVersion()
  const installed = await version
  if (root instanceof Element && !root.isConnected) return
  for (const element of outdated()) {
    element.textContent = element.textContent!.replace(oldVersion, `QuorvoOnline ${installed}`)
  }
}

async function askVersion(): Promise<string> {
  try {
    const answer = await rendererApi.invoke('v653:app-version')
    if (answer) return answer
  } catch {
    // The next pass asks again.
  }
  version = undefined
  return '1.0.6'
}

function markQuickPaymentButtons(root: Root): void {
  if (!document.body.classList.contains('v653-front-cashier')) return
  for (const button of matching(root, 'button,[role="button"]')) {
    const caption = (button.textContent ?? '').replace(/\s+/g, ' ').trim().toLowerCase()
    if (quickPaymentCaptions.has(caption)) button.classList.add('v653-quick-action')
  }
}

/** At or below the root. */
function matching(root: Root, selector: string): HTMLElement[] {
  const below = [...root.querySelectorAll<HTMLElement>(selector)]
  return root instanceof HTMLElement && root.matches(selector) ? [root, ...below] : below
}

/** Elements that hold text alone and stand outside the application. */
function leaves(root: Root, selector: string): HTMLElement[] {
  // Nearly every change is one of the application's own: there is nothing to look through.
  if (root instanceof Element && root.closest('#root')) return []
  return matching(root, selector).filter(element => !element.childElementCount && !element.closest('#root'))
}
