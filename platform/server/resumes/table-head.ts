export const TIME = /^(起止|开始|结束|获奖|就读|在校|工作)?(时间|日期|年月|年份)$/
export const CONTENT = /^(主要|具体)?(工作|实习|项目|活动)?(内容|描述|职责|业绩|工作)$/
const LABEL =
  /^(毕业|学校|就读|工作|实习|单位|公司|所学|担任|项目|奖项|获奖|荣誉|奖励|颁奖|授奖|最高)?(院校|学校|专业|学历|学位|单位|公司|组织|部门|职务|职位|岗位|证明人|名称|奖项|级别|角色)$/

const isLabel = (text: string) => [TIME, CONTENT, LABEL].some((label) => label.test(text.trim()))

/**
 * The row above a table's columns says nothing by itself: "时间 单位 职务 工作内容", and "导师/排名", which
 * only this table asks for.
 */
export const isTableHead = (cells: string[]): boolean => {
  const labels = cells.filter(isLabel).length
  const areShort = cells.every((cell) => /^[\p{Script=Han}/（）()\s]{2,8}$/u.test(cell.trim()))
  return (
    cells.length > 1 &&
    (labels === cells.length || (labels > 2 && areShort && labels > cells.length / 2))
  )
}
