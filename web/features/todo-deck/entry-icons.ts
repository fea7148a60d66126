import {
  CircleQuestionMark,
  FileText,
  KeyRound,
  Mail,
  MessageSquareText,
  RotateCw,
  Send,
  ShieldCheck,
} from '@lucide/vue'
import type { Component } from 'vue'
import type { DeckEntry } from './deck-entries'

export const entryIcons: Record<DeckEntry['kind'], Component> = {
  sms: MessageSquareText,
  email: Mail,
  visual: ShieldCheck,
  confirm: Send,
  question: CircleQuestionMark,
  manual: KeyRound,
  interrupted: RotateCw,
  email_apply: Mail,
  report: FileText,
}
