/*
 * Edits one notification rule in a form and saves it whole. `RuleDialog` hands the stored fields
 * to `CustomerAssetForm`, and `RuleFields` reads and changes that record through `useRecord`. On
 * saving, the typed record is checked, the rule is fetched anew, and the changes made here are
 * laid over it before a single request goes out.
 */
import { type Fields, isSet, textOf } from '../../../../../common/fields'
import { CustomerAssetForm } from '../../../../../ui/customers/editor/assets/CustomerAssetForm'
import { rendererApi } from '../../../../../ui/shell/client'
import { Check } from '../../../../../ui/shell/kit/choices/Check'
import { ClockInput } from '../../../../../ui/shell/kit/fields/ClockInput'
import { Notice } from '../../../../../ui/shell/kit/notices/Notice'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import {
  NumberField,
  RecordField,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../../../ui/shell/kit/record/fields'
import { type Refusal, useRecord } from '../../../../../ui/shell/kit/record/record'
import type { MessageChannel, NotificationRule } from '../../../main/messages/rules'
import { changesIn } from '../../frame/changes'
import { Refused } from '../../frame/Refused'
import { refuse, refuseBy } from '../../frame/refuse'
import { audiences, ruleForm, ruleNow } from './rule-form'

/** When an event makes a message, by which way it goes, and in whose words. */
export function RuleDialog({ rule, onClose }: { rule: NotificationRule; onClose(): void }) {
  // Gives back a refusal when a check fails, before anything is sent, and undefined once the rule
  // is stored.
  async function save(typed: Fields, loaded: Fields): Promise<Refusal | undefined> {
    if (!channelsOf(typed).length) return refuse('Escolha ao menos um canal.')
    // The first bad hour is the one named, so that the refusal can point at its field. '23:59' and
    // an empty text pass, '24:00' and '8:00' do not.
    const wrong = ['quietStart', 'quietEnd'].find(field => !isClock(textOf(typed[field])))
    if (wrong) return refuse('Informe uma hora de 00:00 a 23:59.', wrong)
    // A switch in the list may have been flipped since this dialog opened. Building on the rule as
    // loaded would write the old value back.
    const now = await ruleNow(rule)
    const record: Fields = { ...ruleForm(now), ...changesIn(loaded, typed) }
    // `audience` must follow the spread: the form holds it as one text, while the request takes a
    // list. `variables` has no field in the form and is passed on from the fresh rule.
    await rendererApi.invoke('petshop:notification-rule:save', {
      ...record,
      audience: [textOf(record.audience)],
      eventCode: rule.event_code,
      variables: now.variables,
    })
    // Reached only after the save went through; if the request is rejected, the dialog is not
    // closed from here and the typed values are not lost.
    onClose()
    notify('Regra de comunicação atualizada.')
    return undefined
  }
  return (
    <CustomerAssetForm
      title={rule.label}
      eyebrow="Configuração central com consentimento, horário silencioso, deduplicação e limite de tentativas."
      saveLabel="Salvar regra"
      stored={ruleForm(rule)}
      blank={{}}
      first="enabled"
      save={save}
      refusalOf={refuseBy()}
      onClose={onClose}
    >
      <RuleFields />
    </CustomerAssetForm>
  )
}

/** Left empty, the usual hour is taken. */
const isClock = (text: string) => /^(([01]\d|2[0-3]):[0-5]\d)?$/.test(text)

/**
 * The cast checks nothing. It holds because `ruleForm` puts a list there and the channel boxes
 * write back lists.
 */
const channelsOf = ({ channels }: Fields) => channels as MessageChannel[]

function RuleFields() {
  const { record, edit } = useRecord()
  const channels = channelsOf(record)
  // Flags are written as 1 or 0, the way the stored rule holds them, not as true or false.
  const box = (name: string, label: string) => (
    <Check name={name} checked={isSet(record[name])} onChange={on => edit({ [name]: on ? 1 : 0 })}>
      {label}
    </Check>
  )
  // The code is taken out first and added at the end if ticked, so it cannot stand there twice.
  // Unticking 'internal' in ['internal', 'whatsapp'] leaves ['whatsapp']; ticking it again gives
  // ['whatsapp', 'internal'].
  const channel = (code: MessageChannel, label: string) => (
    <Check
      checked={channels.includes(code)}
      onChange={on => edit({ channels: [...channels.filter(other => other !== code), ...(on ? [code] : [])] })}
    >
      {label}
    </Check>
  )
  // Not required, in step with `isClock`, which lets an empty hour pass.
  const clock = (name: string, label: string) => (
    <RecordField name={name} label={label}>
      <ClockInput name={name} required={false} value={textOf(record[name])} onChange={time => edit({ [name]: time })} />
    </RecordField>
  )
  return (
    <>
      <div className="petshop-boxes">
        {box('enabled', 'Regra ativa')}
        {channel('internal', 'Central interna')}
        {channel('whatsapp', 'WhatsApp')}
        {box('templateApproved', 'Modelo aprovado pelo provedor')}
      </div>
      <Refused />
      <div className="fields">
        <NumberField name="offsetMinutes" label="Antecedência / atraso (minutos)" decimals={0} min={null} />
        <NumberField name="retryLimit" label="Máximo de tentativas" decimals={0} max={3} />
        {clock('quietStart', 'Silêncio a partir de')}
        {clock('quietEnd', 'Silêncio até')}
        <TextField name="templateCode" label="Código do modelo" maxLength={80} />
        <SelectField name="audience" label="Público" options={audiences} />
        <TextAreaField
          name="messageTemplate"
          label="Mensagem personalizada (variáveis: {empresa}, {tutor}, {pet}, {data}, {hora}, {servico})"
          placeholder="Deixe vazio para usar a mensagem padrão segura do evento."
          maxLength={4000}
          rows={6}
        />
      </div>
      <Notice>
        <b>Política aplicada no servidor.</b> Uma mensagem de WhatsApp só sai com modelo aprovado e com o consentimento
        atual do tutor para a categoria dela.
      </Notice>
    </>
  )
}
