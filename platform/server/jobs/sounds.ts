/** The first character of each syllable, in the order of a Chinese dictionary. */
const syllables = Array.from(
  `
吖阿哎安肮凹八挀扳邦勹奔伻屄边灬憋汃冫癶峬嚓偲参仓撡冊嵾曽曾層叉芆辿伥抄车抻阷吃充抽出巛刅吹旾
逴呲匆凑粗汆崔邨搓咑呆丹当刀嘚扥灯氐嗲敁甸刁爹丁丟东吺厾耑垖吨多妸诶奀鞥儿发帆匚飞分丰覅仏紑夫
旮侅甘冈皋戈给根刯工勾估瓜乖关光归丨呙哈咍佄夯茠诃蚵龁黒拫亨噷叿齁乎花怀欢巟灰昏吙丌加戋江艽阶
巾坕冂丩凥姢噘军咔开刊忼尻匼肎劥空抠扝夸蒯宽匡亏坤扩垃来兰啷捞勒崚哩俩奁良撩毟拎伶溜囖龙瞜噜驴
娈掠抡罗呣妈嬤麻埋嫚牤猫么呅门甿咪宀喵乜民名谬摸哞毪腉囡囔孬疒娞恁能妮拈娘鸟捏囜宁妞农羺奴女奻
疟黁郍挪喔讴妑拍眅乓抛呸喷匉丕囨剽氕姘乒钋剖仆七蹊魌掐千仟丬強亲靑卭丘区峑炔夋呥穣娆惹人扔日茸
厹邚挼堧婑瞤捼仨毢三桒掻閪森僧杀筛山伤弰奢谁申莘堔升尸収书刷衰闩双脽吮说厶忪捜苏狻夊孙唆他囼坍
汤夲忑熥剔天旫帖厅囲偷凸湍推吞乇穵歪弯尣危昷翁挝乌夕虲仙乡灱些心星凶休吁吅削坃丫恹央幺倻一囙应
哟佣优扜囦曰晕筠筼帀災兂匨傮则贼怎増扎捚沾张长長佋蜇贞争之峙庢中州朱抓拽专妆隹宒卓乲宗邹租钻厜
尊昨兙兡嗧桛烪瓧瓰瓱瓼甅
`.replace(/\n/g, ''),
)
const { compare } = new Intl.Collator('zh-Hans-CN')

/** Characters with the same number are typed by the same letters, whatever their tone. */
export function soundOf(character: string): number {
  let [low, high] = [0, syllables.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (compare(syllables[middle]!, character) <= 0) low = middle + 1
    else high = middle
  }
  return low
}
