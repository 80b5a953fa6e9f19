/*
 * Draws the form for the identifiers by which search engines and ad services know the store, and
 * below them two addresses to copy elsewhere. One record feeds both parts: the identifier inputs
 * sit inside `Within` and so work on its `settings`, while the addresses stand outside and read
 * the outer record. The inputs know only a field name and find their value in whichever record
 * surrounds them, so moving one across that border changes what it reads.
 */
import { recordOf } from '../../../common/json'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { TextField } from '../../shell/kit/record/fields'
import { useRecord } from '../../shell/kit/record/record'
import { typedText } from '../../shell/words/typed-text'
import { CommerceFormPanel } from './forms/CommerceFormPanel'
import { useCommerceForm } from './forms/use-commerce-form'
import { Within } from './forms/Within'

/**
 * The first of each pair is both the React key and the field name inside `settings`, so it must
 * match the stored name exactly; the second is only shown.
 */
const identifiers = [
  ['ga4', 'Google Analytics (G-...)'],
  ['gtm', 'Google Tag Manager (GTM-...)'],
  ['googleAds', 'Google Ads (AW-...)'],
  ['googleConversionLabel', 'Rótulo de conversão Google Ads'],
  ['metaPixel', 'Pixel da Meta (números)'],
  ['googleVerification', 'Verificação Google Search Console'],
] as const

/** By which names search engines and advertisers know the store. */
export function StoreCampaignsPanel() {
  // The last argument picks `settings` out of the record, the same part that `Within` opens below,
  // so both must go on naming the same field.
  const form = useCommerceForm('marketing', 'Configuração de campanhas salva.', record => recordOf(record.settings))
  return (
    <CommerceFormPanel
      form={form}
      above="SUA LOJA NAS BUSCAS"
      title="Google e campanhas"
      below="Configure os identificadores da sua empresa. Tags de publicidade só carregam após consentimento; a compra é informada após confirmação do pagamento."
      saveLabel="Salvar configurações"
    >
      <Within field="settings">
        <div className="fields">
          {identifiers.map(([name, label]) => (
            <TextField key={name} name={name} label={label} spellCheck={false} />
          ))}
        </div>
      </Within>
      <p className="remark">
        Se usar GTM, evite configurar a mesma tag também nos campos diretos para não contar eventos em duplicidade.
      </p>
      <section>
        <Head
          title="Links para cadastrar no Google"
          below="A aprovação dos produtos depende das regras do Google, dos dados preenchidos e da configuração da conta."
        />
        <div className="fields">
          <Address name="sitemapUrl" label="Sitemap" />
          <Address name="merchantUrl" label="Feed de produtos para Merchant Center" />
        </div>
      </section>
    </CommerceFormPanel>
  )
}

/**
 * An address is only shown, never edited. It is an input all the same, so that focusing it selects
 * the whole text, ready to be copied.
 */
function Address({ name, label }: { name: string; label: string }) {
  // This is the outer record only because `Address` is used outside `Within`; inside it the name
  // would be looked up in `settings`.
  const { record } = useRecord()
  return (
    <Field label={label}>
      <input
        className="input"
        readOnly
        value={typedText(record[name])}
        onFocus={event => event.currentTarget.select()}
      />
    </Field>
  )
}
