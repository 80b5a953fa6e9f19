/*
 * Checks that applying a label read by the scale makes a product sold by weight in KG, keeps the
 * label's value type and profile, and takes the suggested code only where none was typed.
 */
import { expect, test } from 'vitest'
import type { ScaleLabelFormat } from '../../../../common/selling/scale-label'
import { withScaleFormat } from './ScaleLabel'

const read = {
  matched: true,
  mode: 'price',
  suggestedScaleCode: '0205',
  profile: { digits: 5 },
} as unknown as ScaleLabelFormat

test.each([
  ['a code that somebody typed stays', '0103', '0103'],
  ['without one the label gives it', '', '0205'],
])('what a label teaches: %s', (_, scale_code, expected) => {
  expect(withScaleFormat({ name: 'Queijo', scale_code }, read)).toEqual({
    name: 'Queijo',
    scale_code: expected,
    product_type: 'weight',
    unit: 'KG',
    scale_label_value_type: 'price',
    scale_label_profile: '{"digits":5}',
  })
})
