import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { useRecord } from '../../../../ui/shell/kit/record/record'

/** Why a form was refused, where no single field is to blame. */
export const Refused = () => <Notice type="error">{useRecord().refusals.find(({ field }) => !field)?.message}</Notice>
