import askQuestions from './dialogs.js'
import offerFiles from './files.js'
import holdFrames from './frames.js'
import shareKeyboard from './keyboard.js'
import drawMenu from './menu.js'
import mirrorPages from './mirrors.js'
import answerPages from './page-questions.js'
import workOnPictures from './pictures.js'
import openWindow from './window.js'

/** Each adds its operations to the ones before. */
export default [
  openWindow,
  shareKeyboard,
  askQuestions,
  holdFrames,
  answerPages,
  offerFiles,
  mirrorPages,
  drawMenu,
  workOnPictures,
]
