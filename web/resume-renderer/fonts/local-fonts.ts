/** The families that most résumés here need are served with the workbench. */
const LOCAL_FAMILIES = ['Noto Sans SC', 'Noto Serif SC', 'Noto Sans', 'Noto Serif'] as const
const LOCAL_VARIANTS = ['400', '700', '400italic', '700italic'] as const

export const LOCAL_FONTS_PATH = '/resume-fonts/'

const WEIGHT_NAMES: Record<string, string> = {
  100: 'Thin',
  200: 'ExtraLight',
  300: 'Light',
  400: 'Regular',
  500: 'Medium',
  600: 'SemiBold',
  700: 'Bold',
  800: 'ExtraBold',
  900: 'Black',
}

/** Served name to the file in the packages of `@expo-google-fonts`. */
export const LOCAL_FONTS: Record<string, string> = Object.fromEntries(
  LOCAL_FAMILIES.flatMap((family) =>
    LOCAL_VARIANTS.filter((variant) => !(family.endsWith('SC') && variant.endsWith('italic'))).map(
      (variant) => [localFontName(family, variant), packagedFont(family, variant)],
    ),
  ),
)

/**
 * Chinese fonts are served whole, and cut to common characters: a quarter of the size, and all that
 * most résumés need.
 */
export const COMMON_FONTS: Record<string, string> = Object.fromEntries(
  Object.entries(LOCAL_FONTS)
    .filter(([name]) => name.includes('-sc-'))
    .map(([name, file]) => [commonCut(name), file]),
)

/** The name or address of the cut of a whole Chinese font; other fonts have none. */
export function commonCut(font: string): string {
  return font.replace(/(-sc-\d+)\.ttf$/, '$1-common.ttf')
}

export const FONT_LICENCES: Record<string, string> = {
  'OFL-notosans.txt': 'noto-sans/LICENSE_FONT',
  'OFL-notoserif.txt': 'noto-serif/LICENSE_FONT',
  'OFL-notosanssc.txt': 'noto-sans-sc/LICENSE_FONT',
  'OFL-notoserifsc.txt': 'noto-serif-sc/LICENSE_FONT',
}

export function localFontName(family: string, variant: string): string {
  return `${hyphenated(family)}-${variant}.ttf`
}

/** Where the packages of `@expo-google-fonts` keep a face: "700italic" is a folder and a file. */
export function packagedFont(family: string, variant: string): string {
  const weight = variant.slice(0, 3)
  const face = `${weight}${WEIGHT_NAMES[weight]}${variant.endsWith('italic') ? '_Italic' : ''}`
  return `${hyphenated(family)}/${face}/${family.replaceAll(' ', '')}_${face}.ttf`
}

function hyphenated(family: string) {
  return family.toLowerCase().replaceAll(' ', '-')
}
