/*
 * Lets the company's colours be set by preset, by picker or by typed text, and previews them. The
 * values belong to the parent; this component keeps no state and sends each change up as an
 * update. Two forms of the colours run side by side: the raw values feed the text boxes, and their
 * normalized form feeds the pickers, the pressed mark of the presets and the sample. Saving is not
 * done here.
 */
import './appearance-studio.css'
import type { CSSProperties } from 'react'
import {
  defaultTenantColors,
  isHexColor,
  normalizeHexColor,
  normalizeTenantColors,
  type TenantColorKey,
  tenantColorFields,
} from '../../../common/company/tenant-colors'
import { Button } from '../kit/buttons/Button'
import { NextStep } from '../kit/buttons/NextStep'
import { cachedPalette } from './palette'
import { palettePresets } from './presets'

/** Colours by their settings keys, as far as they are known, and as they are typed. */
type ColorValues = Partial<Record<TenantColorKey, string>>

/**
 * Generic so that a parent with more settings than the colours can pass its whole object and get
 * the same type back.
 */
type Props<Values extends ColorValues> = {
  values: Values
  /**
   * Takes a function from the old values to the new, not the values themselves.
   */
  setValues(change: (before: Values) => Values): void
}

/** The company's six colours: chosen together, or one by one, with a sample that follows at once. */
export function AppearanceStudio<Values extends ColorValues>({ values, setValues }: Props<Values>) {
  // A preset shows as pressed when each of the fields equals its colour as exact text; one changed
  // colour releases it.
  const colors = normalizeTenantColors(values)
  // Spreads over the values given at the time of the update, not those of this render, so other
  // keys and a change made just before are kept.
  const set = (change: ColorValues) => setValues(before => ({ ...before, ...change }))

  return (
    <section className="appearance-studio" aria-label="Cores de todo o PDV">
      <header className="head">
        <h2>O PDV com as cores da sua loja</h2>
        <p>Prévia imediata em todas as telas e no frente de caixa. Salve as configurações para manter a escolha.</p>
      </header>

      <fieldset className="presets" aria-label="Combinações de cores">
        {palettePresets.map(preset => (
          <button
            key={preset.name}
            type="button"
            className="btn"
            aria-pressed={tenantColorFields.every(({ key }) => colors[key] === preset.colors[key])}
            onClick={() => set(preset.colors)}
          >
            <span className="swatches" aria-hidden="true">
              {tenantColorFields.slice(0, 3).map(({ key }) => (
                <i key={key} style={{ background: preset.colors[key] }} />
              ))}
            </span>
            {preset.name}
          </button>
        ))}
      </fieldset>

      <div className="editor">
        <div className="fields">
          {tenantColorFields.map(({ key, label, hint }) => (
            <ColorField
              key={key}
              name={key}
              label={label}
              hint={hint}
              text={values[key] ?? colors[key]}
              color={colors[key]}
              onChange={color => set({ [key]: color })}
            />
          ))}
        </div>
        <Sample colors={colors} />
      </div>

      <footer className="tools">
        <p className="quiet">
          O texto se ajusta ao contraste. Alertas de erro, atenção e confirmação mantêm seu significado.
        </p>
        <Button
          look="ghost"
          onClick={() =>
            set({
              tenant_secondary_color: colors.tenant_primary_color,
              tenant_accent_color: colors.tenant_primary_color,
            })
          }
        >
          Combinar destaques com a cor principal
        </Button>
        <Button onClick={() => set(defaultTenantColors)}>Restaurar cores padrão</Button>
      </footer>
    </section>
  )
}

function ColorField({
  name,
  label,
  hint,
  text,
  color,
  onChange,
}: {
  name: string
  label: string
  hint: string
  /**
   * What stands in the box, possibly half typed.
   */
  text: string
  /**
   * The normalized colour for the picker, as a colour input can't hold half-typed text.
   */
  color: string
  onChange(color: string): void
}) {
  // While this is false the hint gives way to an example and leaving the box changes nothing, so
  // the typed text stays to be mended. Normalizing waits for the blur because rewriting the text
  // at each key would disturb the typing.
  const valid = isHexColor(text)
  return (
    <div className="field">
      <label htmlFor={name}>{label}</label>
      <span className="input">
        <input
          type="color"
          aria-label={`Escolher ${label.toLocaleLowerCase('pt-BR')}`}
          value={color}
          onChange={event => onChange(event.target.value)}
        />
        <input
          id={name}
          name={name}
          maxLength={7}
          spellCheck={false}
          autoComplete="off"
          aria-invalid={!valid}
          aria-describedby={`${name}-hint`}
          value={text}
          onChange={event => onChange(event.target.value)}
          onBlur={() => valid && onChange(normalizeHexColor(text))}
        />
      </span>
      <small id={`${name}-hint`}>{valid ? hint : 'Use uma cor como #075BFF.'}</small>
    </div>
  )
}

/** A corner of the program in the colours that are being chosen. */
function Sample({ colors }: { colors: Readonly<Record<string, string>> }) {
  // The palette is set as style on the figure, so its CSS variables reach just what is inside and
  // the rest of the screen is not touched by it.
  const palette = cachedPalette(colors)
  return (
    <figure
      className="sample"
      aria-label="Prévia das cores"
      style={palette as CSSProperties}
      data-pdv-color-scheme={palette['--pdv-color-scheme']}
    >
      <div className="drawer">
        <b>Sua loja</b>
        <span>Visão geral</span>
        <span aria-current="page">Frente de caixa</span>
      </div>
      <div className="paper">
        <p>
          <b>Prévia do seu PDV</b>
          <small className="quiet">Venda #001</small>
        </p>
        <p>
          <span>Produto de exemplo</span>
          <b>R$&nbsp;25,00</b>
        </p>
        <NextStep tabIndex={-1} hint="R$&nbsp;25,00">
          Finalizar venda
        </NextStep>
      </div>
    </figure>
  )
}
