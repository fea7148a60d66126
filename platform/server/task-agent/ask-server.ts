import { z } from 'zod'
import type { WorkbenchReply } from '@/web/model/agent-commands'
import type { ServerRequest } from '@/web/model/agent-requests'

const Envelope = z.object({ message: z.string().default(''), result: z.unknown() })

/** An agent's call of this server: made in its user's name, it passes the same checks as theirs. */
export async function askServer(
  address: string,
  token: string,
  { method, route, body }: ServerRequest,
): Promise<WorkbenchReply> {
  const response = await fetch(`${address}/api${route}`, {
    method,
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  })
  const { message, result } = Envelope.parse(await response.json())
  return response.ok ? { result } : { rejected: message }
}
