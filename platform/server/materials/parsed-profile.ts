import { Refusal } from '@/platform/server/http/envelope'
import { resumeMaterialToProfileForm } from '@/web/model/profile-form'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import type { StoredMaterial } from './kinds'

/** What a résumé that was read says about its owner; refuses where that is not enough. */
export function parsedProfile(material: StoredMaterial): ProfileRecord {
  try {
    return resumeMaterialToProfileForm(material)
  } catch (error) {
    throw new Refusal(409, error instanceof Error ? error.message : '简历暂时无法使用')
  }
}
