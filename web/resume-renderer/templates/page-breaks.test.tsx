import { expect, it } from 'vitest'
import { drawPdf } from '@/web/resume-renderer/testing/draw-pdf'
import { findPageFaults } from '@/web/resume-renderer/testing/page-faults'
import { randomResume } from '@/web/resume-renderer/testing/random-resume'
import { ResumeRoot } from './ResumeRoot'

/** One in each template; `RESUMES=500` looks at more. */
const count = Number(process.env['RESUMES'] ?? 17)

it('breaks any résumé over pages as a careful person would', { timeout: 600_000 }, async () => {
  const faults: string[] = []
  for (let number = 0; number < count; number += 1) {
    const data = randomResume(number)
    const { layout } = await drawPdf(
      (typography) => <ResumeRoot data={data} typography={typography} />,
      data,
    )
    const found = findPageFaults(layout, data)
    faults.push(...found.map((fault) => `${number} (${data.metadata.template}): ${fault}`))
  }
  expect(faults).toEqual([])
})
