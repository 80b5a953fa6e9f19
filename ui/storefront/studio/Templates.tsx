/*
 * Offers the store's templates twice, as a select and as a row of pictured buttons, both writing
 * `template_key` to the form. The list comes from `offeredTemplates`, and names and drawings
 * follow from the family that `look` derives from key and store kind. The select matches by exact
 * key and the buttons by family, so the two can differ for a key that is not on offer.
 */
import { textOf } from '../../../common/fields'
import { RecordField } from '../../shell/kit/record/fields'
import { useStoreForm } from '../form'
import { offeredTemplates, studioTemplateFamily, studioTemplateLabel } from './look'
import { TemplateThumbnail } from './preview/TemplateThumbnail'

/** The looks that a store of this kind can have. Its colours stay whatever is chosen. */
export function Templates() {
  const { config, set, kind, templates, publicStoreBaseUrl } = useStoreForm()
  // The key is what gets stored; the family is worked out once here for the label and for the
  // comparison with the current template.
  const offered = offeredTemplates(templates, kind).map(key => ({ key, family: studioTemplateFamily(key, kind) }))
  const current = textOf(config.template_key)
  // Derived from the stored key even if that template is not in the list, so a button of the same
  // look can still be marked.
  const family = studioTemplateFamily(current, kind)
  return (
    <section>
      <RecordField name="template_key" label="Modelo do catálogo">
        <select
          className="input"
          name="template_key"
          // One that is offered no more is the current one all the same.
          value={offered.some(({ key }) => key === current) ? current : ''}
          onChange={event => set('template_key', event.target.value)}
        >
          <option value="">Modelo atual</option>
          {offered.map(({ key, family }) => (
            <option key={key} value={key}>
              {studioTemplateLabel(family, kind)}
            </option>
          ))}
        </select>
      </RecordField>
      {offered.length > 0 && (
        <fieldset className="store-templates" aria-label="Modelos disponíveis">
          {offered.map(template => {
            // A catalogue store that holds "delivery-cellar-v434" is not offered that key, yet an
            // offered "retail-cellar-v1" is shown as chosen, because both are of the cellar
            // family.
            const chosen = template.family === family
            return (
              <button
                key={template.key}
                type="button"
                aria-pressed={chosen}
                onClick={() => set('template_key', template.key)}
              >
                <TemplateThumbnail template={template.key} kind={kind} site={publicStoreBaseUrl} />
                <span className="two">
                  {studioTemplateLabel(template.family, kind)}
                  <small>{chosen ? 'Selecionado' : 'Usar este modelo'}</small>
                </span>
              </button>
            )
          })}
        </fieldset>
      )}
    </section>
  )
}
