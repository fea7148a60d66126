import { Hono } from 'hono'
import { html } from 'hono/html'
import PostalMime from 'postal-mime'
import { type TerminalKey, terminalPage } from '@/platform/server/http/terminal-pages'
import type { Mail } from './mail'

export const MAILS_PATH = '/__local/mails'
const NOTE = '本地邮箱 · 邮件只留在这台电脑上，到服务停止为止'

const timeOf = (at: number) => new Date(at).toLocaleString('zh-CN')

/** Shows what would have gone out, as its recipient's mail program reads it. */
export function mailPages(mail: Mail, { guard }: TerminalKey) {
  const find = async (id: string) => {
    const kept = mail.kept().find((one) => String(one.id) === id)
    return kept && { ...kept, letter: await PostalMime.parse(kept.bytes) }
  }

  return new Hono()
    .use(`${MAILS_PATH}/*`, guard('已发出的邮件'))
    .get(MAILS_PATH, async (c) => {
      const mails = await Promise.all(mail.kept().map(({ id }) => find(String(id))))
      const rows = mails.flatMap((one) =>
        one
          ? html`<tr>
              <td>
                <a href="${MAILS_PATH}/${one.id}?key=${c.req.query('key')}"
                  >${one.letter.subject}</a
                >
              </td>
              <td>${one.to.join('、')}</td>
              <td>${timeOf(one.at)}</td>
            </tr>`
          : [],
      )
      const list =
        rows.length > 0
          ? rows
          : html`<tr>
              <td>还没有邮件</td>
            </tr>`
      return c.html(
        terminalPage(
          '已发出的邮件',
          html`<table>
            ${list}
          </table>`,
          NOTE,
        ),
      )
    })
    .get(`${MAILS_PATH}/:id`, async (c) => {
      const one = await find(c.req.param('id'))
      if (!one) return c.html(terminalPage('邮件不在了', html``, NOTE), 404)
      const own = `${MAILS_PATH}/${one.id}`
      const key = `?key=${c.req.query('key')}`
      const files = one.letter.attachments.map(
        ({ filename }, place) =>
          html`<a class="button" href="${own}/files/${place}${key}" download="${filename}">
            ${filename}
          </a>`,
      )
      const content = html`<article>
        <p>
          发件人：${one.from}<br />收件人：${one.to.join('、')}<br />
          ${timeOf(one.at)}
        </p>
        <pre>${one.letter.text}</pre>
        ${files}
        <p><a href="${own}/source${key}" download="mail.eml">原始邮件</a></p>
      </article>`
      return c.html(terminalPage(one.letter.subject ?? '（无主题）', content, NOTE))
    })
    .get(`${MAILS_PATH}/:id/:part/:place?`, async (c) => {
      const one = await find(c.req.param('id'))
      const isSource = c.req.param('part') === 'source'
      const file = isSource
        ? one?.bytes
        : one?.letter.attachments[Number(c.req.param('place'))]?.content
      if (!file) return c.text('404', 404)
      return c.body(new Uint8Array(file as ArrayBuffer), 200, {
        'Content-Type': 'application/octet-stream',
        'Content-Disposition': 'attachment',
      })
    })
}
