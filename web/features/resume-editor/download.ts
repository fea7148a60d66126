// What file systems refuse in a name, and control characters.
// oxlint-disable-next-line no-control-regex
const FORBIDDEN = /[\\/:*?"<>|\u0000-\u001F]/g

export function resumeFileName(name: string, extension: 'pdf' | 'md'): string {
  // A character cut in half at the end would spoil the whole name.
  const allowed = name
    .replaceAll(FORBIDDEN, '')
    .slice(0, 60)
    .replace(/[\uD800-\uDBFF]$/, '')
  return `${allowed || '简历'}-简历.${extension}`
}
