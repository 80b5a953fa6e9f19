/*
 * Lays out the four fields about the technical contact; it keeps no state and leaves each value to
 * the form behind `TextField`.
 */
import { TextField } from '../form/fields'

export const TechnicalPage = () => (
  <div className="fields">
    <TextField
      name="technicalDocument"
      label="CNPJ do responsável"
      data-document
      placeholder="CNPJ do responsável técnico"
    />
    <TextField name="technicalContact" label="Contato" usually="VELMARO" />
    <TextField name="technicalEmail" label="E-mail" type="email" full />
    <TextField name="technicalPhone" label="Telefone" inputMode="tel" />
  </div>
)
