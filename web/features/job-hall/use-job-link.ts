import { watch } from 'vue'
import { useRouter } from 'vue-router'
import type { HallAddress } from './hall-address'
import { readJobId } from './job-hall-query'

/** Older links name one job in the hall's address: they lead on to the page that starts its application. */
export function useJobLink({ seen, changeQuery }: HallAddress): void {
  const router = useRouter()
  watch(
    () => seen.value.query['job'],
    (job) => {
      const jobId = readJobId(job)
      const { from, intent } = seen.value.query
      if (jobId !== null) {
        void router.replace({ name: 'apply-job', params: { jobId }, query: { from, intent } })
      } else if (job !== undefined) {
        void changeQuery(({ job: _job, ...others }) => others)
      }
    },
    { immediate: true },
  )
}
