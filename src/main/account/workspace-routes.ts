const QUERY_LENGTH = 100

export interface ReadArguments {
  id?: unknown
  q?: unknown
}

const plainRoutes = new Map([
  ['materials', '/materials'],
  ['profiles', '/profiles'],
  ['positions', '/positions'],
  ['user', '/user/info'],
  ['events', '/positions/events'],
  ['recommendations', '/job-hall/recommendations'],
])

const isId = (id: unknown): id is number => Number.isSafeInteger(id) && Number(id) > 0

/** Null when there is nothing to read without a profile. */
export function readRoute(
  action: string,
  { id, q }: ReadArguments,
  selectedProfileId: number | null,
): string | null {
  const route = plainRoutes.get(action)
  if (route) return route
  if (action === 'jobs') {
    const isQuery = typeof q === 'string' && q !== '' && q.length <= QUERY_LENGTH
    return `/job-hall/jobs?page=1&size=12${isQuery ? `&q=${encodeURIComponent(q)}` : ''}`
  }
  if (action === 'preferences') {
    const profile = isId(id) ? id : selectedProfileId
    return profile === null ? null : `/job-hall/profiles/${profile}/preferences`
  }
  if (action === 'profile' && isId(id)) return `/profiles/${id}/structured`
  if (action === 'job' && isId(id)) return `/job-hall/jobs/${id}`
  throw new Error('不支持的工作台读取')
}

const positionRoute = /^\/positions(\/\d+(\/(status|timeline))?)?$/
const defaultProfileRoute = /^\/profiles\/\d+\/default$/

/** Everything else is written by the workbench's own pages. */
export function mayWrite(method: string, route: string): boolean {
  if (method === 'POST' && defaultProfileRoute.test(route)) return true
  return (method === 'POST' || method === 'PATCH') && positionRoute.test(route)
}
