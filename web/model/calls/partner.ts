import { PartnerDateRange } from '@/web/model/partners/partner'
import {
  PartnerCodeCooldown,
  PartnerLoginRequest,
  PartnerMember,
  PartnerMemberInput,
  PartnerMemberPatch,
  PartnerOverview,
  PartnerPhoneRequest,
  PartnerViewSession,
} from '@/web/model/partners/partner-view'
import type { CallTable } from './call'

/**
 * What promotion partners see and do. They have no account: the first two calls carry the key of their
 * link as the bearer, the others the session that the login has answered.
 */
export const partnerCalls = {
  sendCode: {
    method: 'POST',
    path: '/partner/send-code',
    open: true,
    body: PartnerPhoneRequest,
    result: PartnerCodeCooldown,
  },
  login: {
    method: 'POST',
    path: '/partner/login',
    open: true,
    body: PartnerLoginRequest,
    result: PartnerViewSession,
  },
  stats: {
    method: 'GET',
    path: '/partner/stats',
    open: true,
    query: PartnerDateRange,
    result: PartnerOverview,
  },
  createMember: {
    method: 'POST',
    path: '/partner/members',
    open: true,
    body: PartnerMemberInput,
    result: PartnerMember,
  },
  updateMember: {
    method: 'PUT',
    path: '/partner/members/:id',
    open: true,
    body: PartnerMemberPatch,
    result: PartnerMember,
  },
} satisfies CallTable
