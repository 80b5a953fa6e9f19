/*
 * Draws one set-up page as a form with a foot below it, and saves it by itself. The form's submit
 * handler is the one way to save, reached from the button in the foot or from the keyboard. The
 * fields live in the page components, which take no props, while the form state, failures and
 * tests come from the shared centre. The diagnostic page is the exception: it has nothing to save,
 * and its foot runs the tests instead.
 */
import { type ComponentType, type KeyboardEvent, useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { leadToNextField, nextField } from '../../shell/kit/fields/next-field'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { Notice } from '../../shell/kit/notices/Notice'
import { formatTime } from '../../shell/words/dates'
import { onShopClock } from '../../shell/words/shop-clock'
import { useCentre } from './centre'
import { CertificatePage } from './pages/CertificatePage'
import { CompanyPage } from './pages/CompanyPage'
import { CoveragePage } from './pages/CoveragePage'
import { aboutPassword, withoutDetail } from './pages/certificate-refusal'
import { DiagnosticPage } from './pages/DiagnosticPage'
import { NfcePage } from './pages/NfcePage'
import { ProviderPage } from './pages/ProviderPage'
import { TaxPage } from './pages/TaxPage'
import { TechnicalPage } from './pages/TechnicalPage'
import { type SetUpView, setUpViews } from './views'

/**
 * Keyed by the same names as the views, so a new view without its page does not compile.
 */
const pages: Record<SetUpView, ComponentType> = {
  company: CompanyPage,
  certificate: CertificatePage,
  nfce: NfcePage,
  tax: TaxPage,
  technical: TechnicalPage,
  provider: ProviderPage,
  coverage: CoveragePage,
  diagnostic: DiagnosticPage,
}

/** Half a page is not saved, and the next number is not typed behind the series. */
function leadOn(event: KeyboardEvent): void {
  // With a next field the key is handed on to it. In the last field the event is left alone, and
  // Enter submits the form as the browser does by itself.
  if (nextField(event.target as Element)) leadToNextField(event)
}

/** One page of the set-up: saved by itself, from the corner or with Enter in its last field. */
export function SetUpPage({ view }: { view: SetUpView }) {
  const { form, load, failure } = useCentre()
  // Keeps a failure of an earlier save from greeting whoever has just opened this page. It starts
  // false again on each page, as the parent gives every view its own key.
  const [tried, setTried] = useState(false)
  const { above, title } = setUpViews[view]
  const Page = pages[view]
  // The diagnostic page is never asked for changes, so it shows no tag.
  const changes = view === 'diagnostic' ? 0 : form.changes(view)
  return (
    <>
      <form
        id="fiscal-page"
        className="work"
        onKeyDown={leadOn}
        onSubmit={async event => {
          // Must come before the first await: later the browser would already have submitted the
          // form and loaded the page anew.
          event.preventDefault()
          setTried(true)
          // Gives false on the diagnostic page without saving, so Enter there does nothing more.
          // The refresh that follows needs what was saved and is left out when savePage gives
          // nothing back.
          const saved = view !== 'diagnostic' && (await form.savePage(view))
          if (saved) load.refresh(saved)
        }}
      >
        <Head level={1} above={above} title={title}>
          {changes > 0 && <Tag type="warning">{changes} alteração(ões) por salvar</Tag>}
        </Head>
        {form.readOnly && (
          <Notice type={load.loading ? 'info' : 'warning'}>
            Cópia deste computador, somente para consulta. O que falta e a edição voltam quando o Cloud responder.
          </Notice>
        )}
        {tried && failure.of === 'save' && !aboutPassword(failure.message) && (
          <Notice type="error">{withoutDetail(failure.message)}</Notice>
        )}
        <fieldset className="fiscal-page" disabled={form.readOnly}>
          <Page />
        </fieldset>
      </form>
      <footer>{view === 'diagnostic' ? <TestFoot /> : <SaveFoot view={view} />}</footer>
    </>
  )
}

/**
 * Stands outside the form. The submit button is tied to it by the id "fiscal-page", which must
 * stay the same in both places. The fieldset that locks the fields does not reach here either, so
 * both buttons check readOnly themselves.
 */
function SaveFoot({ view }: { view: SetUpView }) {
  const { form, busy, test } = useCentre()
  // Changes only the words: the certificate is saved by the same submit as any other page.
  const sends = view === 'certificate'
  return (
    <>
      <p className="two">
        <strong>{sends ? 'Certificado A1 · envio protegido' : 'Salvamento por página'}</strong>
        <small className="quiet">
          Salva somente os dados desta página. A emissão mantém a conferência de certificado, CSC e tributação.
        </small>
      </p>
      <Button
        busy={busy === 'status' && 'Testando...'}
        disabled={!!busy || form.readOnly}
        onClick={() => test.run('status')}
      >
        Testar conexão
      </Button>
      <NextStep
        type="submit"
        form="fiscal-page"
        busy={busy === 'save' && (sends ? 'Validando e enviando A1…' : 'Salvando esta página…')}
        disabled={!!busy || form.readOnly}
      >
        Salvar esta página
      </NextStep>
    </>
  )
}

/** Nothing is saved here: the corner has the test note. */
function TestFoot() {
  // Asking for the status is possible in both environments, issuing the test note only in
  // homologation. While one run is busy, both buttons wait.
  const { form, busy, test, production } = useCentre()
  const { cooldown } = test
  // As long as there is a cooldown, the test note is locked and the button tells until when.
  // Production comes first in the label: with both, it asks to go back to homologation, and the
  // time is left to the title.
  const end = cooldown && new Date(cooldown.until)
  return (
    <>
      <p className="two">
        <strong>Somente consulta</strong>
        <small className="quiet">O teste salva antes toda a configuração e emite uma nota sem valor fiscal.</small>
      </p>
      <Button
        busy={busy === 'status' && 'Testando SEFAZ...'}
        disabled={!!busy || form.readOnly}
        onClick={() => test.run('status')}
      >
        Testar conexão SEFAZ
      </Button>
      <NextStep
        title={
          end
            ? `Emissão protegida até ${onShopClock(end).toLocaleString('pt-BR')}`
            : 'Emite uma NFC-e modelo 65 de homologação para consumidor final'
        }
        busy={busy === 'issue_test' && 'Emitindo NFC-e 65...'}
        disabled={!!busy || form.readOnly || production || !!end}
        onClick={() => test.run('issue_test')}
      >
        {production
          ? 'Volte para homologação'
          : end
            ? `Aguardar SEFAZ até ${formatTime(end)}`
            : 'Emitir NFC-e 65 de homologação'}
      </NextStep>
    </>
  )
}
