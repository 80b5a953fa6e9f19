export { productsByIds } from '../catalog/product-rows'
export { insertRow } from '../database/write-row'
