import { TextAreaField } from '../../../../../ui/shell/kit/record/fields'

export const NotesPart = () => (
  <TextAreaField
    name="notes"
    label="Observações e condições"
    rows={3}
    placeholder="Condições combinadas, prazo, ressalvas e observações internas."
  />
)
