import { ref, shallowRef } from 'vue'
import { z } from 'zod'
import { TrackedPosition } from '@/web/model/applications/position'
import { bridgeErrorMessage } from '@/web/model/client/bridge-error'
import { listedRecords } from '@/web/model/listed-records'
import { readAnswer } from '@/web/model/read-answer'
import { useShell } from './shell-state'

const Position = TrackedPosition.pick({ companyName: true, title: true }).extend({
  id: z.number(),
  url: z.string().min(1),
})
const Answer = z.object({ unauthenticated: z.boolean().optional(), result: z.unknown() })

/** The jobs on the user's progress board that have a site to apply on. */
export function usePositions() {
  const { bridge } = useShell()
  const positions = shallowRef<z.infer<typeof Position>[]>([])
  /** In place of the list. */
  const hint = ref('')

  async function load(): Promise<void> {
    positions.value = []
    hint.value = '正在读取…'
    try {
      const { unauthenticated, result } = Answer.parse(await bridge.workspace('positions'))
      positions.value = readAnswer(z.array(Position), listedRecords(result)).data ?? []
      const none = positions.value.length > 0 ? '' : '暂无带招聘链接的已跟踪岗位'
      hint.value = unauthenticated ? '请先在档案中心或岗位大厅登录工作台。' : none
    } catch (error) {
      hint.value = bridgeErrorMessage(error)
    }
  }
  return { positions, hint, load }
}
