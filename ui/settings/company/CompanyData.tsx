/*
 * Lays out the company's settings: identity and address, then legal and tax choices, and last the
 * internal codes for fashion. No value is held here. Each field reads and writes the shared form
 * under its setting's name, which is how CompanyPlace finds the address typed above it and
 * SegmentPreset the segment picked beside it. What is typed waits in the form for a save, whereas
 * the preset button goes to the main process by itself.
 */
import { businessModuleOf } from '../../../common/company/business-module'
import { Head } from '../../shell/kit/figures/Head'
import { useShell } from '../../shell/layout/shell'
import { NumberSetting, SelectField, SelectSetting, SwitchSetting, TextField } from '../form/fields'
import { useForm } from '../form/form'
import { Remark } from '../form/Remark'
import { CompanyPlace } from './CompanyPlace'
import { companySizes, legalForms, segmentsWith, taxRegimes, timezoneOptions } from './options'
import { SegmentPreset } from './SegmentPreset'

/**
 * Drops whatever is not a letter, digit, dot, slash or hyphen, so 'ab 12_3/4' becomes 'ab123/4'.
 * Letters stay in either case. It filters characters only: neither length nor check digits are
 * looked at, and the limit of 18 on the field is exactly a CNPJ with its punctuation.
 */
const documentText = (typed: string) => typed.replace(/[^a-z\d./-]/gi, '')

/** Who the shop is to the law, to its customers and to the calendar. */
export function CompanyData() {
  const { account } = useShell('account')
  // Needed here only to give segmentsWith the current segment, so that a value outside the usual
  // list still has its label in the select.
  const form = useForm()
  // Decides whether the fashion section appears: it does for 'fashion' and also when no line is
  // known, and stays away for any other line.
  const line = businessModuleOf(account)
  // A value in `usually` is only displayed while the setting is empty; it enters the form when
  // somebody picks an option. For the segment it must stay 'market', the same fallback that
  // SegmentPreset sends, or the button would apply another segment than the one on screen. The
  // state is put in capitals before it is cut, because capitals can be longer than what was typed:
  // 'aß' becomes 'ASS' and then 'AS'.
  return (
    <>
      <section>
        <Head title="Dados do comércio" below="Comprovante, fiscal e relatórios." />
        <div className="fields">
          <TextField name="company_name" label="Nome fantasia" />
          <TextField name="company_legal_name" label="Razão social" />
          <TextField name="company_document" label="CPF/CNPJ" data-document maxLength={18} clean={documentText} />
          <TextField name="company_ie" label="Inscrição estadual" />
          <TextField name="company_zip" label="CEP" inputMode="numeric" placeholder="00000-000" />
          <TextField name="company_address" label="Logradouro" placeholder="Rua ou avenida" />
          <TextField name="company_number" label="Número" placeholder="123" />
          <TextField name="company_complement" label="Complemento" placeholder="Opcional" />
          <TextField name="company_neighborhood" label="Bairro" />
          <TextField name="company_city" label="Cidade" />
          <TextField
            name="company_state"
            label="UF"
            maxLength={2}
            clean={typed => typed.toLocaleUpperCase('pt-BR').slice(0, 2)}
          />
          <TextField name="company_phone" label="Telefone" inputMode="tel" />
          <TextField name="company_email" label="E-mail da empresa" type="email" />
          <CompanyPlace />
        </div>
      </section>

      <section>
        <div className="fields">
          <SelectField
            name="business_segment"
            label="Categoria do negócio"
            options={segmentsWith(form.text('business_segment'))}
            usually="market"
          />
          <SelectField name="business_legal_form" label="Tipo jurídico" options={legalForms} usually="MEI" />
          <SelectField name="business_size" label="Porte empresarial" options={companySizes} usually="ME" />
          <SelectField name="company_tax_regime" label="Regime tributário" options={taxRegimes} usually="simples" />
          <SelectField
            wide
            name="business_timezone"
            label="Fuso horário da empresa"
            hint="Dashboard, relatórios, vendas e fechamento usam este fuso, mesmo que o Windows esteja em outro estado."
            options={timezoneOptions}
            usually="America/Sao_Paulo"
          />
          <TextField
            name="tenant_receipt_message"
            label="Mensagem no comprovante"
            placeholder="Obrigado pela preferência!"
            rows={3}
          />
        </div>
        <div className="settings">
          <NumberSetting
            wide
            name="default_tax_rate"
            title="Imposto padrão estimado (%)"
            hint="Usado quando o produto não possui alíquota própria. A de muitos produtos muda em Produtos › Editar em massa."
          />
          <Remark title="Datas consistentes em todo o Brasil.">
            Os horários são gravados em UTC e separados por dia usando o fuso escolhido. Ao trocar o fuso, o PDV
            recalcula os relatórios antigos sem apagar vendas.
          </Remark>
        </div>
        <SegmentPreset />
      </section>

      {(!line || line === 'fashion') && (
        <section className="settings">
          <div className="wide">
            <Head
              title="Códigos internos de Moda"
              below="Gere códigos curtos para novos produtos e variações sem código interno. O código de barras real é preservado. Produtos já cadastrados não são renumerados."
            />
          </div>
          <SwitchSetting name="fashion_internal_codes_enabled" title="Gerar códigos internos ao cadastrar em Moda" />
          <SelectSetting
            name="fashion_internal_code_digits"
            title="Quantidade de números"
            usually="3"
            options={[
              ['3', '3 números · 100 a 999'],
              ['4', '4 números · 1000 a 9999'],
            ]}
          />
          <Remark>
            Opção desligada por padrão. Reserve e salve os produtos no computador Host para manter a sequência da loja.
          </Remark>
        </section>
      )}
    </>
  )
}
