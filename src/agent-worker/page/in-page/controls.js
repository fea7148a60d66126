import pageControls from '@/platform/page-controls/controls.js'

export const {
  parentOf,
  textOf,
  textBefore,
  captionBefore,
  wordsBehind,
  hasCaption,
  captionOf,
  isSecret,
  boxesWith,
  listFrameOf,
  isIconWord,
  isBetween,
  saysStates,
} = pageControls()
