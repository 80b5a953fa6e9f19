import { forgetRefusals } from './refused'
import { forgetCatalogSync } from './sync'
import { forgetUnexplained } from './sync-terminal'
import { forgetStuckUpload } from './waiting'

/** Another company's catalog begins anew. A run that is still under way for the old one ends with its next answer. */
export function forgetCatalogUpload(): void {
  forgetCatalogSync()
  forgetRefusals()
  forgetUnexplained()
  forgetStuckUpload()
}
