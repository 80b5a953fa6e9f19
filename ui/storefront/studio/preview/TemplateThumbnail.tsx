/*
 * Draws a miniature of a template from its family's word, line, demo picture and palette. The
 * store's form is not read, so the stored colours do not affect it.
 */
import type { StoreKind } from '../../form'
import { demoPicture, previewStyle, studioTemplateFamily, studioTemplateLabel, studioTemplatePalettes } from '../look'
import { familyTexts } from './texts'

/** A look at the size of a stamp. */
export function TemplateThumbnail({ template, kind, site }: { template: string; kind: StoreKind; site: string }) {
  // Templates of one family get the same drawing and label; the key matters only through the
  // family.
  const family = studioTemplateFamily(template, kind)
  // Of the categories and products just the number of blocks is visible. The names serve as React
  // keys, and the first name of each list is the key of its row, so these two must differ.
  const { word, line, categories, products } = familyTexts[family]
  return (
    <span
      className="store-thumbnail"
      role="img"
      aria-label={`Prévia ${studioTemplateLabel(family, kind)}`}
      style={previewStyle(studioTemplatePalettes[family], family)}
    >
      <b>{word}</b>
      <span className="store-thumbnail-cover">
        <span>
          {line}
          <u>Explore →</u>
        </span>
        <i style={{ backgroundImage: `url("${demoPicture(site, family)}")` }} />
      </span>
      {[categories, products].map(row => (
        <span key={row[0]} className="store-thumbnail-row">
          {row.map(name => (
            <i key={name} />
          ))}
        </span>
      ))}
    </span>
  )
}
