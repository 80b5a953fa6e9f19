/*
 * Sets how much the large shop holds, and makes a product's name and barcode from its number
 * alone, so that a number gives the same good wherever it is asked for.
 */
import { ean13 } from '../example-shop/record'

export const size = {
  products: 50_000,
  categories: 40,
  customers: 20_000,
  sales: 200_000,
  waitingNotes: 2000,
  debts: 20_000,
}

const kinds =
  'Arroz Feijão Açúcar Café Óleo Macarrão Molho Farinha Biscoito Leite Queijo Presunto Manteiga Iogurte Suco Água Refrigerante Cerveja Vinho Detergente Sabão Amaciante Desinfetante Esponja Sabonete Shampoo Condicionador Escova Pasta Papel Fralda Vela Fósforo Pilha Lâmpada Caderno Caneta Ração Biscuit Chocolate'.split(
    ' ',
  )
const brands =
  'Serena Trigueira Zumbá Pomarinho Colibri Sabiá Alvoré Nuvelar Jasmela Fresquim Quitéria Cristalina Girolando Pirulim Varanda Brasilume Manso Nonna Cria Velho Campina Luar Aurora Vereda Cascata'.split(
    ' ',
  )

/** 50,000 different names, each from three words as people type them. */
export const nameOf = (n: number): string =>
  `${kinds[n % 40]} ${brands[Math.floor(n / 40) % 25]} ${100 + 10 * Math.floor(n / 1000)} g`

/**
 * Padding to eight digits hands `ean13` twelve digits for every number up to 99,999,999: 41
 * becomes 789100000041.
 */
export const barcodeOf = (n: number): string => ean13(`7891${String(n).padStart(8, '0')}`)
