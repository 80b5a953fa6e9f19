/*
 * Writes a new contract and saves it either as a draft or signed. The form starts from a blank
 * with the usual text; choosing a template replaces title and body, which can still be edited
 * afterwards. `ContractFields` changes the record inside the form and reports the signer's name
 * upwards, because the dialog's save label and closing message depend on it. `save` checks the
 * needed fields, sends the record and hands the new id to the caller.
 */
import { useState } from 'react'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { CustomerAssetForm } from '../../../../ui/customers/editor/assets/CustomerAssetForm'
import { rendererApi } from '../../../../ui/shell/client'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { SelectField, TextAreaField, TextField } from '../../../../ui/shell/kit/record/fields'
import { type Refusal, useRecord } from '../../../../ui/shell/kit/record/record'
import { useRequest } from '../../../../ui/shell/request'
import { todayLocal } from '../../../../ui/shell/words/dates'
import { Refused } from '../frame/Refused'
import { refuse, refuseBy } from '../frame/refuse'
import { TutorAndPet } from '../frame/TutorAndPet'
import type { Tutor } from '../frame/use-petshop'

/**
 * Written as HTML because it fills `bodyHtml`, the same field that a template's body goes into.
 */
const usualText =
  '<p>O tutor autoriza a execução dos serviços descritos e declara ter informado corretamente as condições de saúde, alergias, medicamentos e necessidades de manejo do pet.</p>'

/**
 * A customer id of 0 stands for no tutor and becomes an empty text, so that `save` finds it
 * missing. The start is today by the local calendar, worked out anew for each call.
 */
const blank = (customerId: number) => ({
  customerId: customerId || '',
  petId: '',
  templateId: '',
  title: 'Termo de prestação de serviços Pet Shop',
  bodyHtml: usualText,
  startsOn: todayLocal(),
  expiresOn: '',
  signatureName: '',
  signatureDocument: '',
})

/** What must be there, in the order of the form. */
const needed = [
  ['customerId', 'Selecione o tutor do contrato.'],
  ['title', 'Informe o título do contrato.'],
  ['bodyHtml', 'O contrato está sem conteúdo.'],
] as const

/** A contract from a template or in own words. With a name under it, it is signed and frozen at once. */
export function ContractDialog({
  tutor,
  onClose,
  onSaved,
}: {
  /**
   * Without a tutor the form begins at the tutor field; with one it begins at the template.
   */
  tutor?: Tutor
  onClose(): void
  /**
   * Must also take the dialog away, since `save` does not call `onClose`.
   */
  onSaved(id: number): void
}) {
  // Kept here and not in the fields, since the save label lies outside them. It follows the name
  // field and says nothing about what is stored.
  const [signed, sign] = useState(false)

  async function save(record: Fields): Promise<Refusal | undefined> {
    // Stops at the first gap, so one message is shown at a time: with both tutor and title empty,
    // the tutor is asked for first.
    const missing = needed.find(([field]) => !textOf(record[field]))
    if (missing) return refuse(missing[1], missing[0])
    const text = (field: string) => textOf(record[field])
    // Ids go through `idOf` because the form may hold them as texts or empty; pet and template may
    // be left out, as `needed` does not name them.
    const { id } = await rendererApi.invoke('petshop:contract:save', {
      customerId: idOf(record.customerId),
      petId: idOf(record.petId),
      templateId: idOf(record.templateId),
      title: text('title'),
      bodyHtml: text('bodyHtml'),
      startsOn: text('startsOn'),
      expiresOn: text('expiresOn'),
      signatureName: text('signatureName'),
      signatureDocument: text('signatureDocument'),
    })
    // Comes after the request, so a rejected save neither reports an id nor claims success.
    onSaved(id)
    notify(signed ? 'Contrato assinado e versão congelada.' : 'Contrato salvo como rascunho.')
    return undefined
  }

  return (
    <CustomerAssetForm
      title="Novo contrato Pet Shop"
      eyebrow="O texto e a versão do modelo são congelados na emissão; contratos antigos não mudam."
      saveLabel={signed ? 'Assinar e congelar' : 'Salvar rascunho'}
      stored={undefined}
      blank={blank(tutor?.id ?? 0)}
      first={tutor ? 'templateId' : 'customerId'}
      save={save}
      refusalOf={refuseBy([[/texto do contrato/, 'bodyHtml']])}
      onClose={onClose}
    >
      <ContractFields tutor={tutor} onSigner={name => sign(name.trim() !== '')} />
    </CustomerAssetForm>
  )
}

/**
 * A component of its own because `useRecord` has to run beneath the form that holds the record.
 */
function ContractFields({ tutor, onSigner }: { tutor: Tutor | undefined; onSigner(name: string): void }) {
  const { edit } = useRecord()
  // Until the templates arrive the list is empty, and own text is the only option.
  const { data: templates = [] } = useRequest('petshop:contract-templates:list')

  // Puts a template's title and body in place of what stands in the form, typed words included.
  // Going back to own text finds no template, so the words already there stay and just
  // `templateId` is emptied. Ids are compared as texts because the options carry texts.
  function take(templateId: string) {
    const template = templates.find(({ id }) => String(id) === templateId)
    // Works on the record as it is at that moment, so that title and body fall back to the current
    // words where the template has none.
    edit(record => ({
      ...record,
      templateId,
      title: template?.name || record.title,
      bodyHtml: template?.body_html || record.bodyHtml,
    }))
  }

  return (
    <>
      <Refused />
      <div className="fields">
        <TutorAndPet tutor={tutor} anyPet="Sem pet específico" />
        <SelectField
          name="templateId"
          label="Modelo"
          options={[
            ['', 'Texto próprio'],
            ...templates.map(({ id, name, version }) => [String(id), `${name} • v${version}`] as const),
          ]}
          onValue={take}
        />
        <TextField name="title" label="Título" full maxLength={200} />
        <TextField name="startsOn" label="Início" type="date" />
        <TextField name="expiresOn" label="Vencimento" type="date" />
        <TextAreaField name="bodyHtml" label="Conteúdo do contrato" rows={10} />
        <TextField
          name="signatureName"
          label="Nome de quem assina"
          placeholder="Deixe vazio para rascunho"
          maxLength={180}
          onValue={signatureName => {
            // The name is stored in the record and also reported to the dialog, which cannot read
            // the record itself. A name of mere spaces leaves the label at draft.
            edit({ signatureName })
            onSigner(signatureName)
          }}
        />
        <TextField name="signatureDocument" label="Documento do assinante" maxLength={30} />
      </div>
    </>
  )
}
