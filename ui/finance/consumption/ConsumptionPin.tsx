import { PinField } from '../../cash/form/PinField'
import { Notice } from '../../shell/kit/notices/Notice'

/** The last thing that is typed, right above the corner; there one also reads why it was refused. */
export const ConsumptionPin = ({
  label,
  placeholder,
  refusal,
}: {
  label: string
  placeholder: string
  refusal: string
}) => (
  <div className="authorised">
    <PinField name="adminPin" label={label} placeholder={placeholder} refusal={refusal} />
    <Notice type="error">{refusal}</Notice>
  </div>
)
