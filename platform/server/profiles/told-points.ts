type Text = string | string[] | null | undefined

/** Points that stand below each other in a profile, as one tells them in a sentence, without its end. */
export const toldPoints = (text: Text): string =>
  [text ?? []]
    .flat()
    .flatMap((points) => points.split('\n'))
    .map((point) =>
      point.replaceAll(/^\s*(?:[•·*-]|\d+[.、)](?!\d))\s*|(?<![。；;\s])[。；;\s]+$/g, ''),
    )
    .filter(Boolean)
    .join('；')
