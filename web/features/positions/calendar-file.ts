import { downloadFile } from '@/web/core/download-file'
import { type AgendaEntry, isPending } from './agenda'

/** Octets of a line, its leading blank counted. */
const LONGEST_LINE = 75
const MINUTE = 60_000
const encoder = new TextEncoder()

/** 20261001T010000Z */
export const formatIcsUtc = (time: number): string =>
  new Date(time).toISOString().replace(/\.\d+|[-:]/g, '')

export const escapeIcsText = (text: string): string =>
  text
    .replaceAll('\\', '\\\\')
    .replace(/\r?\n/g, '\\n')
    .replace(/[;,]/g, '\\$&')
    .replaceAll('\r', '')

/** Breaks a long line between characters; what follows begins with a blank. */
export function foldIcsLine(line: string): string {
  const lines = ['']
  let length = 0
  for (const character of line) {
    const size = encoder.encode(character).length
    if (length + size > LONGEST_LINE) {
      lines.push(' ')
      length = 1
    }
    lines.push(lines.pop()! + character)
    length += size
  }
  return lines.join('\r\n')
}

function eventLines({ position, event, key, title, startsAt, endsAt }: AgendaEntry, now: number) {
  const description = [position.title, event?.note, event?.meetingUrl].filter(Boolean).join('\n')
  return [
    'BEGIN:VEVENT',
    `UID:${position.uid ?? 'me'}-${key}@vandu`,
    `DTSTAMP:${formatIcsUtc(now)}`,
    `DTSTART:${formatIcsUtc(startsAt)}`,
    `DTEND:${formatIcsUtc(endsAt > startsAt ? endsAt : startsAt + MINUTE)}`,
    `SUMMARY:${escapeIcsText(`${position.companyName} · ${title}`)}`,
    `DESCRIPTION:${escapeIcsText(description)}`,
    `LOCATION:${escapeIcsText(event?.location ?? '')}`,
    'BEGIN:VALARM',
    'TRIGGER:-PT30M',
    'ACTION:DISPLAY',
    `DESCRIPTION:${escapeIcsText(title)}`,
    'END:VALARM',
    'END:VEVENT',
  ]
}

export const isExportable = (entry: AgendaEntry, now: number): boolean =>
  isPending(entry) && entry.startsAt >= now

/** What lies ahead, as a file that every calendar program reads. */
export function exportCalendarIcs(entries: readonly AgendaEntry[], now = Date.now()): string {
  const ahead = entries.filter((entry) => isExportable(entry, now))
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Vandu//Career Calendar//ZH',
    'CALSCALE:GREGORIAN',
    ...ahead.flatMap((entry) => eventLines(entry, now)),
    'END:VCALENDAR',
  ]
  return lines.map((line) => `${foldIcsLine(line)}\r\n`).join('')
}

export function downloadCalendar(entries: readonly AgendaEntry[], now: number): void {
  const file = new Blob([exportCalendarIcs(entries, now)], { type: 'text/calendar;charset=utf-8' })
  downloadFile(file, '岚舟求职日程.ics')
}
