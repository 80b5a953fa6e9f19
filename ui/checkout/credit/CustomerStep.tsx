/*
 * Asks who will owe the sale, either by searching the registered customers or by showing the
 * chosen one with fields to complete. The searching flag of the parent decides which of the two is
 * drawn. Nothing about the customer is kept here: picks, new names and edits all go up through the
 * callbacks and return as the customer prop. Only the search text is local.
 */
import { UserRoundPlus } from 'lucide-react'
import { useState } from 'react'
import { maskCpfCnpj, typedDocument } from '../../../common/documents'
import { idOf, textOf } from '../../../common/fields'
import type { CheckoutCustomer } from '../../../common/selling/sale'
import { CustomerResults, moveInResults } from '../../customers/picker/CustomerResults'
import { goodsCode } from '../../customers/picker/name-sought'
import { type FoundCustomer, useCustomerPickerSearch } from '../../customers/picker/use-customer-search'
import { hearBeside } from '../../pos/cart/scanner-ear'
import { Button } from '../../shell/kit/buttons/Button'
import { Tabs } from '../../shell/kit/choices/Tabs'
import { Field } from '../../shell/kit/fields/Field'
import { QuickAddress527 } from '../../shell/kit/fields/QuickAddress527'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { typedText } from '../../shell/words/typed-text'

type CustomerStepProps = {
  customer: CheckoutCustomer
  searching: boolean
  part: 'main' | 'address'
  /** A bank slip names its payer in full. */
  slip: boolean
  onSearch(searching: boolean): void
  onPart(part: 'main' | 'address'): void
  onPick(customer: FoundCustomer): void
  /**
   * Gets an empty name if the search text held a digit, as it was then probably a phone or
   * document number: "Ana" is passed on, "119" becomes "".
   */
  onNew(name: string): void
  /**
   * Carries only the fields that changed, so the receiver has to merge them into the customer it
   * holds.
   */
  onEdit(change: Partial<CheckoutCustomer>): void
}

/** Who will owe it. */
export const CustomerStep = (props: CustomerStepProps) =>
  props.searching ? <Search {...props} /> : <Chosen {...props} />

function Search({ customer, onSearch, onPick, onNew }: CustomerStepProps) {
  // Lost when a customer is shown instead, since Search is then unmounted; the next search starts
  // empty.
  const [search, setSearch] = useState('')
  const found = useCustomerPickerSearch(search)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys lead from the field to its list.
    <section className="debtor" onKeyDown={moveInResults}>
      <div className="tools">
        <SearchInput
          label="Pesquisar cliente cadastrado"
          placeholder="Digite nome, WhatsApp ou CPF/CNPJ"
          autoFocus
          value={search}
          onChange={text => {
            setSearch(text)
            // Another text brings another list, in which the page reached before may not exist.
            found.setPage(1)
          }}
          onKeyDown={event => {
            // Escape goes back to the customer only if a registered one is there to go back to.
            // Otherwise the key travels on to the dialog, where it stands for cancelling.
            if (event.key === 'Escape' && idOf(customer.id)) {
              event.preventDefault()
              // Keeps the same key press from closing the whole dialog as well.
              event.stopPropagation()
              onSearch(false)
            }
            if (event.key !== 'Enter') return
            // Enter in an input would submit the surrounding form and so try to leave this step.
            event.preventDefault()
            found.takeOnly(onPick, () => {
              // A scanner types into whichever field has the focus. A goods code that lands here
              // is cleared from the search and handed to hearBeside; any other text stays as it
              // was typed.
              const code = goodsCode(search)
              if (!code) return
              setSearch('')
              hearBeside(code)
            })
          }}
        />
        <Button icon={UserRoundPlus} onClick={() => onNew(/\d/.test(search) ? '' : search.trim())}>
          Cadastrar novo
        </Button>
      </div>
      <CustomerResults
        found={found}
        current={customer.id}
        nobody="Confira o nome ou cadastre um novo cliente."
        onPick={onPick}
      />
    </section>
  )
}

/**
 * Shows the customer under two tabs, of which only the open one is mounted. Switching loses
 * nothing, because each keystroke has already gone up through onEdit.
 */
function Chosen({ customer, part, slip, onSearch, onPart, onEdit }: CustomerStepProps) {
  // Changes the wording only. The inputs have no required attribute, so the label alone does not
  // stop anybody from going on.
  const needed = slip ? 'obrigatório para boleto' : '(opcional)'
  // Called as a function on purpose of identity: a component defined in here would be a new type
  // at each render, and React would remount the input and drop its focus while typing. What is in
  // more comes last and wins over the attributes above it.
  const text = (field: 'name' | 'phone' | 'email', more: object) => (
    <input
      className="input"
      name={field}
      autoComplete="off"
      value={typedText(customer[field])}
      onChange={event => onEdit({ [field]: event.target.value })}
      {...more}
    />
  )
  // A customer without an id is headed as a new registration. The document passes through
  // typedDocument on its way up and is masked again for display, so the mask belongs to the view.
  return (
    <section className="debtor">
      <Head
        above={idOf(customer.id) ? 'CLIENTE SELECIONADO' : 'NOVO CADASTRO'}
        title={textOf(customer.name) || 'Preencha os dados abaixo'}
        below={maskCpfCnpj(customer.document) || 'Complete os dados para a cobrança'}
      >
        <Button onClick={() => onSearch(true)}>Trocar cliente</Button>
      </Head>
      {slip && (
        <Notice>Confira nome completo, CPF/CNPJ, e-mail e endereço. As alterações são salvas ao avançar.</Notice>
      )}
      <Tabs
        label="Dados do cliente"
        value={part}
        tabs={[
          { value: 'main', label: 'Dados principais' },
          { value: 'address', label: 'Endereço' },
        ]}
        onChange={onPart}
      />
      <div className="fields">
        {part === 'address' ? (
          <QuickAddress527 value={customer} onChange={onEdit} />
        ) : (
          <>
            <Field label="Nome do cliente">{text('name', {})}</Field>
            <Field label="WhatsApp para cobrança">
              {text('phone', { inputMode: 'tel', placeholder: '(11) 99999-9999' })}
            </Field>
            <Field label={`CPF ou CNPJ ${needed}`}>
              <input
                className="input"
                name="document"
                data-document
                autoComplete="off"
                placeholder={slip ? 'Informe um CPF ou CNPJ válido' : 'Pode cadastrar ou completar depois'}
                value={maskCpfCnpj(customer.document)}
                onChange={event => onEdit({ document: typedDocument(event.target.value) })}
              />
            </Field>
            <Field label={`E-mail ${needed}`}>{text('email', { placeholder: 'cliente@exemplo.com.br' })}</Field>
          </>
        )}
      </div>
      <small className="quiet">
        Cadastro salvo ao avançar. Nome, WhatsApp, CPF/CNPJ e endereço permanecem vinculados ao cliente.
      </small>
    </section>
  )
}
