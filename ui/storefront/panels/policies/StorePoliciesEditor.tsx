/*
 * Lets the owner write the store's policies as HTML, one document at a time, with a preview beside
 * the text. The texts live in the store's form under the key of each document; the editor itself
 * keeps only which one is chosen, whether the preview is shown and whether the question about
 * replacing is open. A template goes straight into an empty document, but a document with text
 * needs a confirmation first. The preview is built from a cleaned copy, so the text in the form
 * stays as it was typed.
 */
import '../panels.css'
import { FileText } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { Segmented } from '../../../shell/kit/choices/Segmented'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { notify } from '../../../shell/kit/notices/notify'
import { storefrontPolicyKinds } from '../../../shell/words/orders/storefront'
import { useStoreForm } from '../../form'
import { sanitizePolicyHtml } from './sanitize'
import { type PolicyKey, policyTemplateHtml } from './template'

const consumerLaw = 'https://www.planalto.gov.br/ccivil_03/leis/l8078compilado.htm'
const cookieGuide =
  'https://www.gov.br/anpd/pt-br/centrais-de-conteudo/materiais-educativos-e-publicacoes/guia-orientativo-cookies-e-protecao-de-dados-pessoais.pdf'

const documents = storefrontPolicyKinds.map(({ key, label }) => ({ value: key, label }))

/** What the store promises its customers, written by its owner. Nothing that stands there is replaced unasked. */
export function StorePoliciesEditor() {
  const { config, set, isEdited } = useStoreForm()
  const [chosen, choose] = useState<PolicyKey>('privacy_policy')
  const [asks, setAsks] = useState(false)
  const [shown, show] = useState(true)
  // A policy that was never written reads as empty text, which keeps the textarea controlled and
  // lets a template go in without a question.
  const text = String(config[chosen] ?? '')

  // Writes only the chosen key, so the other documents keep their text. It is called directly for
  // an empty document and otherwise from the confirmation.
  function insert() {
    set(chosen, policyTemplateHtml(chosen, config))
    setAsks(false)
  }
  return (
    <section className="store-panel-part">
      <Head
        title="Políticas com a identidade da sua loja"
        below="Use um modelo, revise os trechos entre colchetes e publique pelo botão Salvar. Nenhum texto existente é substituído automaticamente."
      />
      <Segmented
        label="Documentos da loja"
        choices={documents}
        value={chosen}
        onChange={key => {
          choose(key)
          // The question is about the document that was open when it was asked. Left standing, its
          // confirmation would replace the text of the one just chosen.
          setAsks(false)
        }}
      />
      {asks ? (
        <div className="notice warning" role="alert">
          <p>Substituir somente este documento pelo modelo? As outras políticas serão preservadas.</p>
          <Button look="ghost" autoFocus onClick={() => setAsks(false)}>
            Manter texto
          </Button>
          <Button look="ghost" onClick={insert}>
            Usar modelo
          </Button>
        </div>
      ) : (
        <div className="tools">
          <Button icon={FileText} onClick={() => (text ? setAsks(true) : insert())}>
            Inserir modelo completo
          </Button>
          <Button look="ghost" aria-pressed={shown} onClick={() => show(!shown)}>
            {shown ? 'Editar HTML' : 'Ver prévia'}
          </Button>
        </div>
      )}
      <div className="store-policy" data-alone={!shown || undefined}>
        <Field label="Texto HTML editável" changed={isEdited(chosen)}>
          <textarea
            className="input"
            name={chosen}
            rows={14}
            maxLength={12_000}
            placeholder="Insira o modelo ou escreva sua política. Use h2, h3, p, strong e listas."
            value={text}
            onChange={event => set(chosen, event.target.value)}
          />
        </Field>
        {shown && <PolicyPreview html={text} />}
      </div>
      <p className="remark">
        Revise os dados e as práticas reais da empresa antes de publicar. Referências:{' '}
        <Reference url={consumerLaw}>Código de Defesa do Consumidor</Reference> e{' '}
        <Reference url={cookieGuide}>orientações da ANPD</Reference>.
      </p>
    </section>
  )
}

/** Cleaned, and in a frame of its own that runs nothing and reaches nothing of the program. */
function PolicyPreview({ html }: { html: string }) {
  // Lags behind fast typing, so that the textarea stays quick while cleaning and reloading the
  // frame wait for a pause.
  const typed = useDeferredValue(html)
  // The frame is a document of its own and inherits none of the program's styles, so it brings its
  // own. Only the policy's text passes through the cleaning; the page around it is fixed.
  const page = useMemo(
    () => `<!doctype html><html lang="pt-BR"><meta charset="utf-8">
<style>body { margin: 0; padding: 16px; background: #fff; color: #1f2933; font: 15px/1.5 "Segoe UI", Inter, system-ui, sans-serif; overflow-wrap: anywhere }</style>
<body>${sanitizePolicyHtml(typed)}</body></html>`,
    [typed],
  )
  // An empty sandbox grants no exceptions: scripts and forms are blocked, and the page counts as a
  // foreign origin. Each allow- word added here would give some of that back.
  return <iframe title="Prévia da política" sandbox="" srcDoc={page} />
}

/** Opened by the system's own browser, which is told nothing of where it was pressed. */
const Reference = ({ url, children }: { url: string; children: string }) => (
  <a
    href={url}
    rel="noreferrer"
    onClick={event => {
      // Without this the link would also be followed inside the program's own window.
      event.preventDefault()
      rendererApi.invoke('external:open', { url }).catch(failure => notify(errorMessage(failure), 'error'))
    }}
  >
    {children}
  </a>
)
