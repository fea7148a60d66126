import type { ResumeTemplateId } from '@/web/model/resume/templates'
import { azurill } from './azurill'
import { bronzor } from './bronzor'
import { chikorita } from './chikorita'
import { ditgar } from './ditgar'
import { ditto } from './ditto'
import { gengar } from './gengar'
import { glalie } from './glalie'
import { kakuna } from './kakuna'
import { lapras } from './lapras'
import { leafish } from './leafish'
import { meowth } from './meowth'
import { onyx } from './onyx'
import { pikachu } from './pikachu'
import { porygon } from './porygon'
import { rhyhorn } from './rhyhorn'
import { scizor } from './scizor'
import { smeargle } from './smeargle'
import type { ResumeTemplate } from './template'

export const templates: Record<ResumeTemplateId, ResumeTemplate> = {
  azurill,
  bronzor,
  chikorita,
  ditgar,
  ditto,
  gengar,
  glalie,
  kakuna,
  lapras,
  leafish,
  meowth,
  onyx,
  pikachu,
  porygon,
  rhyhorn,
  scizor,
  smeargle,
}
