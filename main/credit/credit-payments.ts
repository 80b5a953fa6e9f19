/** A row of `sale_payments`, under its alias, that only promises money: by its method or, on older rows, by its name. */
export const isCreditPayment = (payment: string) => `(
  EXISTS (SELECT 1 FROM payment_methods m WHERE m.id = ${payment}.payment_method_id AND m.kind = 'credit')
  OR pdv_fold(${payment}.method_name) LIKE '%fiado%' OR pdv_fold(${payment}.method_name) LIKE '%convenio%')`
