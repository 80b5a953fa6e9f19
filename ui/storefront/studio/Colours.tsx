/*
 * Offers the store's colours and corner style as fields, with a suggested palette above them. The
 * palette depends on the template and the kind of store, and the button lays it over the record in
 * one edit, while each colour field changes only itself. Both touch just what is being edited;
 * publishing comes later.
 */
import { ChevronDown } from 'lucide-react'
import { textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { notify } from '../../shell/kit/notices/notify'
import { RecordField, SelectField } from '../../shell/kit/record/fields'
import { useRecord } from '../../shell/kit/record/record'
import { useStoreForm } from '../form'
import { colourShown, studioColourFields, studioTemplateFamily, studioTemplatePalettes } from './look'

const cornerStyles = [
  ['square', 'Retos'],
  ['soft', 'Suaves'],
  ['round', 'Arredondados'],
] as const

/**
 * Only the swatches are limited to these five: the button applies the whole palette.
 */
const inShort = ['primary_color', 'secondary_color', 'accent_color', 'page_bg_color', 'surface_color'] as const

export function Colours() {
  // Values are read from this form but written through `useRecord`, so both must stand for the
  // same settings, or a changed colour would not show.
  const { config, kind } = useStoreForm()
  const { edit } = useRecord()
  // Follows the chosen template at each render, while the colours in the record stay until the
  // button is pressed.
  const palette = studioTemplatePalettes[studioTemplateFamily(textOf(config.template_key), kind)]
  return (
    <details open className="store-colours">
      <summary>
        <b>Cores e acabamento</b>
        <Icon of={ChevronDown} />
      </summary>
      <div className="store-palette">
        {inShort.map(field => (
          <i key={field} style={{ backgroundColor: palette[field] }} />
        ))}
        <Button
          onClick={() => {
            // Hands over a copy, as the palette object is shared by all who use
            // `studioTemplatePalettes`.
            edit({ ...palette })
            notify('Paleta aplicada à prévia. Salve para publicar.')
          }}
        >
          Aplicar paleta sugerida
        </Button>
      </div>
      <p className="remark">
        Trocar o modelo preserva suas cores. A paleta sugerida só é aplicada ao tocar neste botão.
      </p>
      <div className="fields">
        {studioColourFields.map(([field, label, otherwise]) => (
          <RecordField key={field} name={field} label={label}>
            <input
              className="input"
              type="color"
              name={field}
              value={colourShown(config[field], otherwise)}
              onChange={event => edit({ [field]: event.target.value })}
            />
          </RecordField>
        ))}
        <SelectField name="radius_style" label="Cantos" options={cornerStyles} />
      </div>
    </details>
  )
}
