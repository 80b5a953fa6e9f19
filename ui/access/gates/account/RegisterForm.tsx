import type { FormEvent } from 'react'
import type { BusinessModule } from '../../../../common/company/business-module'
import { isValidCpfCnpj } from '../../../../common/documents'
import { isValidEmail, normalizeAccountEmail } from '../../../../common/email'
import { digitsOf } from '../../../../common/text'
import type { PayloadOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { Check } from '../../../shell/kit/choices/Check'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { focusFirstField } from '../focus-first-field'
import { AccessPassword519 } from './AccessPassword519'
import { EmailInput } from './EmailInput'
import { withBusinessModule } from './LoginForm'
import { type AccountForm, Told } from './Told'

const modules: readonly [BusinessModule, name: string, description: string][] = [
  ['retail', 'Varejo', 'Produtos, estoque e vendas no balcão.'],
  ['autoparts', 'Autopeças', 'Peças e busca por veículo.'],
  ['petshop', 'Pet Shop', 'Produtos, tutores e serviços.'],
  ['fashion', 'Vestival', 'Tamanhos, cores e coleções.'],
  ['gas', 'Depósito de gás', 'Gás e água: clientes, pedidos, entregadores e recompra.'],
  ['delivery', 'Delivery', 'Pedidos, cozinha e entregas.'],
]

type Registration = PayloadOf<'auth:register'>

/** In the order in which they are told: each at its field, and the first again above the corner. */
const rules: readonly [field: string, message: string, holds: (it: Registration) => boolean][] = [
  ['companyName', 'Informe o nome da empresa e o nome do responsável.', it => !!it.companyName.trim()],
  ['name', 'Informe o nome da empresa e o nome do responsável.', it => !!it.name.trim()],
  ['document', 'Informe um CPF ou CNPJ válido.', it => isValidCpfCnpj(it.document)],
  ['email', 'Informe um e-mail válido, sem espaços ou acentos invisíveis.', it => isValidEmail(it.email)],
  ['phone', 'Informe um WhatsApp valido com DDD.', it => /^(\d{10,13})?$/.test(it.phone ?? '')],
  ['confirmPassword', 'As senhas não conferem.', it => it.password === it.confirmPassword],
  ['password', 'A senha precisa ter pelo menos 8 caracteres.', it => it.password.length >= 8],
  ['acceptTerms', 'Aceite os termos e a política de privacidade para criar a conta.', it => it.acceptTerms],
  [
    'acceptWhatsappBilling',
    'Autorize os avisos essenciais pelo WhatsApp para receber cadastro, faturas e confirmações. Você poderá cancelar respondendo SAIR.',
    it => it.acceptWhatsappBilling,
  ],
]

function registrationOf(fields: FormData): Registration {
  const text = (name: string) => String(fields.get(name) ?? '')
  const phone = digitsOf(text('phone'))
  return {
    companyName: text('companyName'),
    name: text('name'),
    document: text('document'),
    phone,
    whatsapp: phone,
    email: normalizeAccountEmail(text('email')),
    password: text('password'),
    confirmPassword: text('confirmPassword'),
    businessModule: text('businessModule'),
    acceptTerms: fields.has('acceptTerms'),
    acceptWhatsappBilling: fields.has('acceptWhatsappBilling'),
  }
}

/** Marks each field that is not right yet, and returns what is told first. */
function refusalIn(form: HTMLFormElement): string {
  const registration = registrationOf(new FormData(form))
  const broken = rules.filter(([, , holds]) => !holds(registration))
  for (const [field] of rules) {
    const [, message = ''] = broken.find(([name]) => name === field) ?? []
    form.querySelector<HTMLInputElement>(`[name="${field}"]`)!.setCustomValidity(message)
  }
  return broken[0]?.[1] ?? ''
}

export function RegisterForm({
  onCreated,
  onLogin,
  ...form
}: AccountForm & {
  /** The account exists, but this computer still has to sign in. */
  onCreated(notice: string): void
  onLogin(): void
}) {
  const { busy, attempt, refuse, onSignedIn } = form

  function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    if (busy) return
    const element = event.currentTarget
    const refusal = refusalIn(element)
    if (refusal) {
      element.reportValidity()
      return refuse(refusal)
    }
    const registration = registrationOf(new FormData(element))
    attempt('Não foi possível criar a conta.', async () => {
      const answer = await rendererApi.invoke('auth:register', registration)
      const account = withBusinessModule(answer)
      if (answer.accountCreated && !account.active)
        onCreated(
          String(
            answer.message || 'Conta criada com sucesso. Entre com o mesmo e-mail e senha para concluir a ativação.',
          ),
        )
      else onSignedIn(account)
    })
  }

  return (
    <form
      ref={focusFirstField}
      className="split"
      noValidate
      onSubmit={submit}
      onInput={event => refusalIn(event.currentTarget)}
    >
      <section className="work">
        <Head level={1} above="COMECE PELO PDV" title="Vamos criar sua conta." />
        <fieldset className="fields">
          <Head
            title={
              <>
                <Tag>1</Tag> Sua empresa e seu acesso
              </>
            }
            below="Use o e-mail que você já acompanha no dia a dia."
          />
          <Field label="Nome da empresa">
            <input className="input" name="companyName" required placeholder="Ex.: Mercado Central" />
          </Field>
          <Field label="Seu nome">
            <input className="input" name="name" required placeholder="Nome do responsável" />
          </Field>
          <Field label="CPF ou CNPJ">
            <input className="input" name="document" required data-document placeholder="Com ou sem pontuação" />
          </Field>
          <Field label="WhatsApp com DDD">
            <input
              className="input"
              name="phone"
              required
              type="tel"
              inputMode="tel"
              autoComplete="tel"
              placeholder="(11) 99999-9999"
            />
          </Field>
          <Field label="E-mail" full>
            <EmailInput name="email" required autoComplete="email" />
          </Field>
          <Field label="Senha">
            <AccessPassword519 name="password" required minLength={8} autoComplete="new-password" />
          </Field>
          <Field label="Confirmar senha">
            <AccessPassword519 name="confirmPassword" required minLength={8} autoComplete="new-password" />
          </Field>
        </fieldset>
        <fieldset className="fields" aria-label="Tipo de loja">
          <Head
            title={
              <>
                <Tag>2</Tag> O seu tipo de loja
              </>
            }
            below="Escolha a experiência para o seu negócio."
          />
          {modules.map(([code, name, description]) => (
            <Check key={code} type="radio" name="businessModule" value={code} defaultChecked={code === 'retail'}>
              <span className="two">
                {name}
                <small className="quiet">{description}</small>
              </span>
            </Check>
          ))}
        </fieldset>
      </section>
      <section className="aside">
        <Check long name="acceptTerms" required>
          Aceito os Termos de Uso, o Contrato de Assinatura e a Política de Privacidade.
        </Check>
        <Check long name="acceptWhatsappBilling" required>
          <span>
            Autorizo receber no WhatsApp as boas-vindas e os avisos essenciais da minha conta, incluindo faturas
            pendentes, vencimentos e confirmações de pagamento. Posso cancelar a qualquer momento respondendo{' '}
            <b>SAIR</b>.
          </span>
        </Check>
        <Button look="ghost" onClick={onLogin}>
          Já tenho uma conta
        </Button>
        <Told {...form} />
      </section>
      <NextStep type="submit" shortcut="Enter" busy={busy && 'Criando conta...'}>
        Criar conta
      </NextStep>
    </form>
  )
}
