import { type RefObject, useState } from 'react'
import { useStore } from 'zustand'
import { textOf } from '../../../common/fields'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { useStoreForm } from '../form'
import { StoreLinkField } from '../StoreLinkField'
import { useOnlineStore } from '../store'
import { StoreOverviewPanel } from './StoreOverviewPanel'

const usualTemplate = { key: 'retail-demo-parent-v1', name: 'Catálogo moderno' }

/** The store's first minute: its address, which stays, and the look that it begins with. */
export function CreateStore({ corner }: { corner: RefObject<HTMLButtonElement | null> }) {
  const { templates } = useStoreForm()
  const { state, create } = useOnlineStore()
  const { newLink: slug, provisioning } = useStore(state)
  const [chosen, setChosen] = useState('')
  const { busy, run, failure } = useRun()
  const offered = templates.map(template => ({
    key: textOf(template.templateKey) || textOf(template.template_key),
    name: textOf(template.name) || usualTemplate.name,
  }))
  if (!offered.length) offered.push(usualTemplate)
  const templateKey = chosen || offered[0]!.key || usualTemplate.key

  async function createStoreFromScreen() {
    const queued = await create(slug, templateKey)
    notify(
      queued
        ? 'Criação protegida e aguardando internet.'
        : 'Catálogo criado. Agora personalize e publique os produtos.',
    )
  }
  return (
    <>
      <form
        id="create-store"
        className="work"
        onSubmit={event => {
          event.preventDefault()
          if (slug) run('create', createStoreFromScreen, 'Não foi possível criar o catálogo.')
        }}
      >
        <StoreOverviewPanel />
        <section className="fields store-first">
          <Head
            above="PRIMEIRA CONFIGURAÇÃO"
            title="Crie o catálogo desta empresa"
            below="Escolha o endereço e o visual inicial. Nada é publicado sem esta confirmação"
          />
          <StoreLinkField slug={slug} onChange={newLink => state.setState({ newLink })} autoFocus />
          <Field label="Modelo inicial">
            <select className="input" value={templateKey} onChange={event => setChosen(event.target.value)}>
              {offered.map(({ key, name }) => (
                <option key={key} value={key}>
                  {name}
                </option>
              ))}
            </select>
          </Field>
        </section>
        <Notice type="error">{failure.message || textOf(provisioning.creationError)}</Notice>
      </form>
      <footer>
        <p className="quiet">O endereço fica para sempre: ele vai em cartazes, conversas e embalagens.</p>
        <NextStep
          ref={corner}
          type="submit"
          form="create-store"
          shortcut="Enter"
          disabled={!slug}
          busy={busy && 'Criando catálogo...'}
        >
          Criar catálogo agora
        </NextStep>
      </footer>
    </>
  )
}
