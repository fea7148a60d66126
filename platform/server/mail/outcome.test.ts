import { expect, it } from 'vitest'
import { outcomeOf } from './outcome'

const answer = (command: string, response: string, code = 'EMESSAGE') => ({
  code,
  command,
  response,
  responseCode: Number(response.slice(0, 3)),
  message: 'Failed',
})
const broken = { code: 'ECONNECTION', command: 'CONN', message: 'Connection closed unexpectedly' }

it.each([
  [
    answer('AUTH PLAIN', '535 Login Fail. Please enter your authorization code', 'EAUTH'),
    'auth_failed',
  ],
  [answer('AUTH PLAIN', '454 Temporary authentication failure', 'EAUTH'), ''],
  [answer('MAIL FROM', '530 Authentication required', 'EENVELOPE'), 'auth_failed'],
  [answer('RCPT TO', '550 5.1.1 User unknown', 'EENVELOPE'), 'recipient_unknown'],
  [
    answer('RCPT TO', '550 Mailbox not found. Please check the address', 'EENVELOPE'),
    'recipient_unknown',
  ],
  [answer('RCPT TO', '554 Policy restriction', 'EENVELOPE'), 'recipient_refused'],
  [answer('RCPT TO', '451 Greylisted, try again later', 'EENVELOPE'), ''],
  [answer('DATA', '554 DT:SPM 163 smtp8, please see https://help.mail.example'), 'spam'],
  [answer('DATA', '550 Mail content denied'), 'spam'],
  [answer('DATA', '552 Message too large'), 'too_large'],
  [
    { code: 'EMESSAGE', command: 'MAIL FROM', message: 'Message size larger than allowed 100' },
    'too_large',
  ],
  [broken, ''],
])('reads %o', (error, failureReason) => {
  expect(outcomeOf(error, error.command === 'DATA')).toMatchObject({
    status: 'FAILED',
    failureReason,
  })
})

it('shows what a server says in Chinese, whichever way it is encoded', () => {
  const old = Buffer.from([0xb7, 0xa2, 0xcb, 0xcd, 0xca, 0xa7, 0xb0, 0xdc]).toString('latin1')
  expect(outcomeOf(answer('DATA', `554 ${old}`), true).error).toContain('554 发送失败')
  expect(outcomeOf(answer('DATA', '554 发送失败'), true).error).toContain('554 发送失败')
})

it('knows nothing of an e-mail whose text was on its way when the connection broke', () => {
  expect(outcomeOf(broken, true).status).toBe('UNKNOWN')
})
