/**
 * Makes 200 sample customers by walking through lists of different lengths with the row's index,
 * so the data is the same on each run.
 */
const firstNames =
  'Maya Tomás Ingrid Andre Priya Noah Yuki Hannah Omar Lucille Dmitri Grace Mateo Saoirse Kwame Elena Walter Amina Jonas Beatrice'.split(
    ' ',
  );
/**
 * Moves on by one after each 20 rows: row 0 joins first name 0 with last name 0, row 20 joins it
 * with last name 1. That keeps the full names unique.
 */
const lastNames =
  'Okafor Lindqvist Alvarez Whitcombe Nakamura Brandt Osei Fitzgerald Petrov Castellanos Hale Dubois Rahman Sorensen Kowalski Abernathy Ito Marchetti Greene Vandermeer'.split(
    ' ',
  );
/**
 * Half are empty, which gives the label lines to leave out.
 */
const companies = [
  'Cedar Ridge Veterinary Clinic',
  '',
  'Harbor Light Books',
  '',
  '',
  'Juniper & Stone Pottery',
  '',
  'Northfield Dairy Cooperative',
  '',
  'Second Street Bicycle Repair',
];
const streets = [
  '418 Larkspur Ave, Suite 200',
  '27 Mill Pond Rd',
  '1150 Orchard St',
  '9 Quarry Ln',
  '2306 Beacon Hill Dr, Apt 4B',
  '64 Ferry Landing',
  '731 Sycamore Ct',
  '1802 County Road 12',
  '55 Granite Way',
  '340 Old Depot Sq',
  '16 Heron Pl',
];
const cities = [
  ['Boulder', 'CO', '80302'],
  ['Madison', 'WI', '53703'],
  ['Asheville', 'NC', '28801'],
  ['Duluth', 'MN', '55802'],
  ['Burlington', 'VT', '05401'],
  ['Santa Fe', 'NM', '87501'],
  ['Savannah', 'GA', '31401'],
  ['Bozeman', 'MT', '59715'],
  ['Ithaca', 'NY', '14850'],
  ['Eugene', 'OR', '97401'],
  ['Flagstaff', 'AZ', '86001'],
  ['Olympia', 'WA', '98501'],
  ['Charlottesville', 'VA', '22902'],
] as const;

/**
 * In the order of the cells below; a city entry fills the last three.
 */
export const addressHeader = ['NAME', 'COMPANY', 'STREET', 'CITY', 'STATE', 'ZIP'];

/** Made-up customers; every name occurs once. */
export const addresses = Array.from({ length: 200 }, (_, i) => [
  `${firstNames[i % 20]} ${lastNames[(i + Math.floor(i / 20)) % 20]}`,
  companies[i % companies.length]!,
  streets[i % streets.length]!,
  ...cities[i % cities.length]!,
]);
