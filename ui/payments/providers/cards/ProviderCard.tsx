import type { ReactNode } from 'react'
import { Remark } from '../../../settings/form/Remark'
import { Button } from '../../../shell/kit/buttons/Button'
import { Field } from '../../../shell/kit/fields/Field'
import { leadToNextField, nextField } from '../../../shell/kit/fields/next-field'
import { Head } from '../../../shell/kit/figures/Head'
import type { Card } from '../use-providers'

/** One way of receiving: its fields, what can be done with them, and one quiet thing to know. */
export function ProviderCard({
  title,
  below,
  saveLabel = 'Salvar',
  saving,
  disabled,
  onSave,
  onDisconnect,
  actions,
  remark,
  children,
}: {
  title: string
  below: string
  saveLabel?: string
  saving: boolean
  disabled: boolean
  onSave(): void
  onDisconnect?(): void
  /** Beside saving. */
  actions?: ReactNode
  remark: string
  children: ReactNode
}) {
  return (
    <form
      className="payment-card"
      // Sent with each Enter, a key would take in the name that is typed next, and be saved so.
      onKeyDown={event => nextField(event.target as Element) && leadToNextField(event)}
      onSubmit={event => {
        event.preventDefault()
        if (!disabled) onSave()
      }}
    >
      <Head title={title} below={below} />
      <div className="fields">{children}</div>
      <div className="payment-actions">
        <Button type="submit" busy={saving} disabled={disabled}>
          {saveLabel}
        </Button>
        {actions}
        {onDisconnect && (
          <Button look="ghost" disabled={disabled} onClick={onDisconnect}>
            Excluir credenciais e desativar
          </Button>
        )}
      </div>
      <Remark>{remark}</Remark>
    </form>
  )
}

type TextProps = {
  card: Card
  name: string
  label: string
  placeholder?: string
  required?: boolean
  /** Codes that are pasted: a blank around them is never meant. */
  trimmed?: boolean
  secret?: boolean
  full?: boolean
}

export function CardText({ card, name, label, trimmed, secret, full, ...field }: TextProps) {
  return (
    <Field label={label} full={full}>
      <input
        className="input"
        type={secret ? 'password' : 'text'}
        autoComplete={secret ? 'new-password' : 'off'}
        spellCheck={false}
        maxLength={2000}
        value={card.text(name)}
        onChange={({ target }) => card.set(name, trimmed ? target.value.trim() : target.value)}
        {...field}
      />
    </Field>
  )
}

export const savedToken = 'Token salvo • digite apenas para trocar'
