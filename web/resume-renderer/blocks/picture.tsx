import { Image, View } from '@/web/resume-renderer/drawing/primitives'
import { mergeStyle, type Style, type StyleList } from '@/web/resume-renderer/drawing/style'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import { pictureStyle } from './base-styles'
import { useHeaderKey } from './header'
import { numberOf } from './primitives'
import { useRender } from './render-context'
import { boxFlow, useSemanticResolver } from './semantic-runtime'

const edges = ['Top', 'Right', 'Bottom', 'Left'] as const

/** The photograph; a frame keeps its size, and the picture stands within its border and padding. */
export function ProfilePicture({ style }: { style?: StyleList }) {
  const render = useRender()
  const tree = useSemanticResolver()
  const key = nodeKeys.headerPart(useHeaderKey(), 'picture')
  if (!tree.isNodeVisible(key)) return null
  const presentation = tree.resolveNode(key)
  const frame = mergeStyle([pictureStyle(render), { flexShrink: 0 }, style, presentation.style])
  const src = render.picture.url

  const borders = edges.map(
    (edge) => numberOf(frame[`border${edge}Width`] ?? frame.borderWidth) ?? 0,
  )
  if (!borders.some((width) => width > 0)) return <Image src={src} style={frame} />
  return (
    <View {...boxFlow(presentation)} wrap={false} style={{ ...frame, overflow: undefined }}>
      <Image src={src} style={insideFrame(frame, borders)} />
    </View>
  )
}

function insideFrame(frame: Style, borders: number[]): Style {
  const [top = 0, right = 0, bottom = 0, left = 0] = edges.map(
    (edge, index) =>
      (borders[index] ?? 0) +
      (numberOf(
        frame[`padding${edge}`] ??
          (index % 2 === 0 ? frame.paddingVertical : frame.paddingHorizontal) ??
          frame.padding,
      ) ?? 0),
  )
  const within = (size: unknown, taken: number) => {
    const number = numberOf(size)
    return number === undefined ? '100%' : number - taken
  }
  return {
    objectFit: frame.objectFit,
    width: within(frame.width, left + right),
    height: within(frame.height, top + bottom),
    borderRadius: Math.max(0, (numberOf(frame.borderRadius) ?? 0) - Math.max(...borders)),
  }
}
