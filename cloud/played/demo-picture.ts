/** Four things of each demo shop, one in each corner. */
const demos: Record<string, readonly string[]> = {
  mercadinho: ['Frutas', 'Pães', 'Café', 'Limpeza'],
  roupas: ['Camisa', 'Vestido', 'Calça', 'Bolsa'],
  adega: ['Cerveja', 'Vinho', 'Suco', 'Queijo'],
}

/** The pictures that a store's preview shows until it has its own; undefined for another address. */
export function demoPicture(route: string): string | undefined {
  const things = demos[/^\/assets\/demo-catalogs\/(\w+)-products\.png$/.exec(route)?.[1] ?? '']
  const tiles = things?.map((thing, at) => {
    const [x, y] = [(at % 2) * 100, at > 1 ? 100 : 0]
    const paper = `<rect x="${x}" y="${y}" width="100" height="100" fill="${['#f3efe6', '#e6eee4'][(at + y / 100) % 2]}"/>`
    return `${paper}<text x="${x + 50}" y="${y + 56}" font-size="20" font-family="sans-serif" text-anchor="middle">${thing}</text>`
  })
  return tiles && `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200">${tiles.join('')}</svg>`
}
