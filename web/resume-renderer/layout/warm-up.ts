import { A4, type EngineDocument } from './engine-nodes'

/** A little of everything that a résumé is drawn with, but for its fonts. */
export const warmUpDocument: EngineDocument = {
  metadata: { title: 'Warm-up' },
  pages: [
    {
      ...A4,
      margin: { top: 36, right: 36, bottom: 36, left: 36 },
      style: {},
      repeated: [],
      children: [
        {
          type: 'box',
          style: { flexDirection: 'row', backgroundColor: '#ffffff', borderBottomWidth: 1 },
          children: [
            {
              type: 'text',
              style: { flex: 1, lineHeight: 1.5 },
              runs: ['Some words, ', { type: 'text', style: { fontWeight: 700 }, runs: ['bold'] }],
            },
            {
              type: 'drawing',
              style: {},
              width: 12,
              height: 12,
              viewBox: '0 0 256 256',
              content: '<path fill="#000000" d="M8,8a16,16,0,0,1,16,16V40H8Z"/>',
            },
          ],
        },
      ],
    },
  ],
}
