import { ArrowRight, LoaderCircle, X } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { businessModuleOf } from '../../../../common/company/business-module'
import { isValidEmail, normalizeAccountEmail } from '../../../../common/email'
import type { AccountStatus } from '../../../../main/login/account/record'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { confirmAction } from '../../../shell/kit/dialogs/confirm-action'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { AccessPassword519 } from './AccessPassword519'
import { EmailInput } from './EmailInput'
import { SavedCompanyButton } from './SavedCompanyButton'
import { openSavedCompany, type SavedCompany, type useSavedCompanies } from './saved-companies'
import { type AccountForm, Told } from './Told'

/** The account as the page keeps it: with its line of business, wherever the answer names it. */
export function withBusinessModule(answer: { status?: unknown }): AccountStatus {
  const businessModule = businessModuleOf(answer)
  return { ...(answer.status as AccountStatus), ...(businessModule && { businessModule }) }
}

/** The portal asks for the account itself, so nobody has to have entered here. */
async function openPortal(): Promise<void> {
  const { apiUrl, defaultUrl } = await rendererApi.invoke('app:setup-status')
  await rendererApi.invoke('external:open', { url: `${apiUrl || defaultUrl}/cliente/` })
}

export function LoginForm({
  saved,
  onTestConnection,
  ...form
}: AccountForm & { saved: ReturnType<typeof useSavedCompanies>; onTestConnection(): void }) {
  const { busy, attempt, refuse, onSignedIn } = form

  function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    const element = event.currentTarget
    const fields = new FormData(element)
    const email = normalizeAccountEmail(fields.get('email'))
    const password = String(fields.get('password') ?? '')
    if (busy) return
    if (!isValidEmail(email)) return refuse('Informe um e-mail válido, sem espaços ou acentos invisíveis.')
    // Enter behind the e-mail goes on to it.
    if (!password) return element.querySelector<HTMLInputElement>('[name="password"]')?.focus()
    attempt('Não foi possível entrar. Confira o e-mail e a senha.', async () => {
      onSignedIn(withBusinessModule(await rendererApi.invoke('auth:login', { email, password })))
    })
  }

  return (
    <form className="split" noValidate onSubmit={submit}>
      <section className="sign">
        <small>QUORVO PARA EMPRESAS</small>
        <h1>Sua loja começa aqui.</h1>
        {saved.accounts.length > 0 && <SavedCompanies {...form} saved={saved} />}
      </section>
      <section className="aside">
        <Head
          above="ACESSO DA EMPRESA"
          title="Entrar no QuorvoOnline"
          below="Use o mesmo e-mail e senha do Portal do Cliente."
        />
        <Field label="E-mail">
          <EmailInput autoComplete="username" required autoFocus />
        </Field>
        <Field label="Senha">
          <AccessPassword519 name="password" autoComplete="current-password" required />
        </Field>
        <Button look="ghost" disabled={busy} onClick={onTestConnection}>
          Testar conexão
        </Button>
        <Button
          look="ghost"
          onClick={() =>
            openPortal().catch(failure => refuse(errorMessage(failure, 'Não foi possível abrir o Portal do Cliente.')))
          }
        >
          Abrir Portal do Cliente
        </Button>
        <Told {...form} />
      </section>
      <NextStep type="submit" shortcut="Enter" busy={busy && 'Validando...'}>
        Entrar na minha conta
      </NextStep>
    </form>
  )
}

function SavedCompanies({
  saved,
  busy,
  refuse,
}: Pick<AccountForm, 'busy' | 'refuse'> & { saved: ReturnType<typeof useSavedCompanies> }) {
  const [pending, setPending] = useState('')

  const work = async (tenantId: string, fallback: string, run: () => Promise<void>) => {
    if (busy || pending) return
    setPending(tenantId)
    refuse('')
    try {
      await run()
    } catch (failure) {
      refuse(errorMessage(failure, fallback))
    } finally {
      setPending('')
    }
  }
  const open = ({ tenantId }: SavedCompany) =>
    work(tenantId, 'Não foi possível abrir esta empresa.', async () => {
      try {
        await openSavedCompany(tenantId)
      } catch (failure) {
        // The main process may have signed the company out or dropped it.
        saved.reload()
        throw failure
      }
    })
  async function remove({ tenantId, tenantName }: SavedCompany) {
    // The cross lies beside the press that leads back to the till.
    const question = `Remover ${tenantName} deste computador? Para voltar a vender nela será preciso ter internet e digitar o e-mail e a senha da conta.`
    if (!(await confirmAction(question))) return
    await work(tenantId, 'Não foi possível remover esta conta salva.', async () => {
      saved.setAccounts((await rendererApi.invoke('auth:remove-saved', { tenantId })).accounts ?? [])
    })
  }

  return (
    <>
      <header className="head">
        <small>
          EMPRESAS SALVAS{' '}
          <b>
            {saved.accounts.length} de {saved.capacity}
          </b>
        </small>
        <p>Um clique troca de empresa. Caixa, catálogo, vendas e sincronização permanecem totalmente separados.</p>
      </header>
      <ul className="companies">
        {saved.accounts.map(company => (
          <li key={company.tenantId}>
            <SavedCompanyButton
              company={company}
              unnamed="Q"
              noEmail="Sessão protegida neste computador"
              disabled={!!pending}
              aria-busy={pending === company.tenantId}
              onClick={() => open(company)}
            >
              <Icon of={pending === company.tenantId ? LoaderCircle : ArrowRight} />
            </SavedCompanyButton>
            <IconButton
              icon={X}
              label="Remover esta conta salva"
              disabled={!!pending}
              onClick={() => remove(company)}
            />
          </li>
        ))}
      </ul>
    </>
  )
}
