/*
 * Plays a public table of vehicle prices and the company's own view of it, both from one invented
 * table. The open routes answer in the public form, with "codigo" and "nome"; the company routes
 * answer with "code" and "name" and take "car" where the public ones take "carros". Both get the
 * years from yearsOf, so a failing model fails in both. Besides that, a company keeps the vehicle
 * types it has chosen, and a few plates can be looked up.
 */
import { type CompanyRoutes, type OpenRoutes, Refusal, text } from '../ask'

/**
 * Codes are texts and are compared as such. They are unique only within one segment: "11" is a
 * make among cars, motorcycles and trucks alike.
 */
type Model = { code: string; name: string; years: string[] }
type Make = { code: string; name: string; models: Model[] }

/**
 * petrol(2008) gives "2008 Gasolina". These three have to stand above the table, which calls them
 * while the module loads; makes is a function declaration and may follow it.
 */
const petrol = (...years: number[]) => years.map(year => `${year} Gasolina`)
const flex = (...years: number[]) => years.map(year => `${year} Flex`)
const diesel = (...years: number[]) => years.map(year => `${year} Diesel`)

/** A model of which every question fails, as some do in the public table. */
const broken = '1304'

/** Invented makes for each kind, as the public table of vehicle prices lists them. */
const table: Record<string, Make[]> = {
  carros: makes([
    [
      'Aurora',
      [
        ['Brisa 1.0', flex(2012, 2013, 2014)],
        ['Brisa 1.6 Sedã', flex(2014, 2015)],
        ['Nova Brisa', ['32000 Flex', '2026 Flex']],
      ],
    ],
    [
      'Ipê',
      [
        ['Trilha 1.4', petrol(2008, 2009)],
        ['Trilha Cabine Dupla', diesel(2015, 2016)],
        ['Protótipo', []],
      ],
    ],
    [
      'Serrana',
      [
        ['Vale 1.0', flex(2018, 2019, 2020)],
        ['Vale 1.0 Turbo', flex(2020, 2021)],
        ['Garoa', petrol(1998)],
        ['Neblina', petrol(2001)],
      ],
    ],
  ]),
  motos: makes([
    [
      'Aurora',
      [
        ['Faísca 125', petrol(2010, 2011)],
        ['Faísca 160', flex(2016, 2017)],
      ],
    ],
    ['Vento', [['Rajada 250', petrol(2014, 2015)]]],
    ['Zunido', [['Cidade 110', petrol(2019)]]],
  ]),
  caminhoes: makes([
    ['Carga Pesada', [['Estradeiro 1620', diesel(2005, 2006)]]],
    ['Ipê', [['Entrega 4.5t', diesel(2013, 2014)]]],
    ['Rodovia', [['Bitrem 440', diesel(2018, 2019)]]],
  ]),
}

/**
 * Codes come from the position in the list: the first make is "11" and its first model "1101". The
 * fourth model of the third make gets "1304", the failing one, which is "Neblina" among the cars.
 * Putting a make or model in between moves the codes after it, and with them the model that fails.
 */
function makes(list: [name: string, models: [name: string, years: string[]][]][]): Make[] {
  return list.map(([name, models], make) => ({
    code: String(make + 11),
    name,
    models: models.map(([name, years], model) => ({ code: `${make + 11}0${model + 1}`, name, years })),
  }))
}

/**
 * From the type the company routes take to the segment of the table. The chosen types are tested
 * against it as well, so a new kind of vehicle needs an entry here and in the table.
 */
const segments: Record<string, string> = { car: 'carros', motorcycle: 'motos', truck: 'caminhoes' }

/**
 * A segment that is unknown, such as "barcos", or not given has no makes. Its list is empty rather
 * than an error.
 */
const makesOf = (segment = ''): Make[] => table[segment] ?? []
const makeOf = (segment = '', code = '') => makesOf(segment).find(make => make.code === code)

function yearsOf(segment = '', make = '', code = ''): { codigo: string; nome: string }[] {
  const model = makeOf(segment, make)?.models.find(model => model.code === code)
  // An unknown make or model gets the same refusal as the failing one. "Protótipo" exists without
  // years, so it answers an empty list instead.
  if (!model || code === broken) throw new Refusal(503, 'Modelo indisponível.')
  // "32000 Flex" is answered with the code "32000-Flex" and its name unchanged.
  return model.years.map(nome => ({ codigo: nome.replace(' ', '-'), nome }))
}

/** Two cars that the service knows by their plates. */
const plates: Record<string, object> = {
  ABC1D23: { plate: 'ABC1D23', make: 'Aurora', model: 'Brisa 1.0', year: 2013, fuel: 'Flex', color: 'Prata' },
  XYZ9876: { plate: 'XYZ9876', make: 'Serrana', model: 'Vale 1.0', year: 2019, fuel: 'Flex', color: 'Branco' },
}

/** The public table: anybody may ask it. */
export const openPriceTableRoutes: OpenRoutes = {
  'GET /fipe/api/v1/:segment/marcas': ({ params: [segment] }) =>
    makesOf(segment).map(({ code, name }) => ({ codigo: code, nome: name })),
  'GET /fipe/api/v1/:segment/marcas/:make/modelos': ({ params: [segment, make] }) => ({
    modelos: (makeOf(segment, make)?.models ?? []).map(({ code, name }) => ({ codigo: Number(code), nome: name })),
  }),
  'GET /fipe/api/v1/:segment/marcas/:make/modelos/:model/anos': ({ params: [segment, make, model] }) =>
    yearsOf(segment, make, model),
}

export const autopartsRoutes: CompanyRoutes = {
  'GET /api/autoparts/preferences': ({ company }) => ({
    ok: true,
    configured: company.vehicleTypes !== undefined,
    selectedTypes: company.vehicleTypes ?? [],
  }),
  'POST /api/autoparts/preferences': ({ company, body }) => {
    const types = Array.isArray(body.selectedTypes) ? body.selectedTypes.map(text) : []
    // Types that are not known are dropped silently: "car" and "boat" leave "car". An empty choice
    // is stored as an empty list, which still counts as configured; only undefined does not.
    company.vehicleTypes = types.filter(type => type in segments)
    return { ok: true, configured: true, selectedTypes: company.vehicleTypes }
  },
  'GET /api/autoparts/catalog': ({ query }) => {
    const brands = makesOf(segments[query.get('type') ?? ''])
    // Without a brand, or with an empty one, all brands of the type are listed.
    const wanted = query.get('brand')
    return {
      ok: true,
      brands: brands
        .filter(({ code }) => !wanted || code === wanted)
        .map(({ code, name, models }) => ({ code, name, models: models.map(({ code, name }) => ({ code, name })) })),
    }
  },
  'GET /api/autoparts/catalog/years': ({ query }) => ({
    ok: true,
    years: yearsOf(segments[query.get('type') ?? ''], query.get('brand') ?? '', query.get('model') ?? ''),
  }),
  'GET /api/autoparts/plate': ({ query }) => ({
    ok: true,
    vehicle: plates[(query.get('plate') ?? '').toUpperCase().replace(/[^A-Z0-9]/g, '')] ?? null,
  }),
}
