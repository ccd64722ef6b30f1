/** Three coins to throw, and the lines that they have given so far. */
import { ChartDialogs, feel } from '../../ui'
import type { BasePaipanInputWidgetState, FormProps } from '../form'
import coinBack from './coin-back.svg?inline'
import coinFront from './coin-front.svg?inline'
import styles from './liuyao.module.css'
import { throwCoins } from './take-lines'
import { YaoBar } from './yao-bar'
import { thrownLineName, type YaoLines } from './yao-lines'

export function CoinsArea({ form, lines }: FormProps & { readonly lines: YaoLines }) {
  const { isSpinning, isSingleYao, randomYaoCount, randomYaoList } = lines
  return (
    <div className={styles.area}>
      <div className={styles.coins} data-spinning={isSpinning || undefined}>
        {lines.coinsReversed.map((isReversed, place) => (
          <Coin key={place} isReversed={isReversed} />
        ))}
      </div>
      <div className={styles.throws}>
        {(!isSpinning || isSingleYao) && (
          <button type="button" onClick={() => void pressSingle(form, lines)}>
            {isSpinning ? '停止' : randomYaoCount < 6 ? `单次摇第${randomYaoCount + 1}爻` : '重新摇卦'}
          </button>
        )}
        {!(isSpinning && isSingleYao) && (
          <button type="button" onClick={() => spinOrThrow(form, lines, false)}>
            {isSpinning ? '停止' : '一键摇六爻'}
          </button>
        )}
      </div>
      {/* Lines that fall together build up from the bottom. */}
      <div className={styles.lines} data-together={!isSingleYao || undefined}>
        {randomYaoList.map((value, line) => (
          <YaoBar key={line} line={line} name={thrownLineName(value)} />
        ))}
      </div>
    </div>
  )
}

function Coin({ isReversed }: { readonly isReversed: boolean }) {
  return (
    <div className={styles.coin} role="img" aria-label={isReversed ? '背' : '字'}>
      <div className={styles.faces} data-reversed={isReversed || undefined}>
        <img src={coinFront} alt="" draggable={false} />
        <img src={coinBack} alt="" draggable={false} />
      </div>
    </div>
  )
}

async function pressSingle(form: BasePaipanInputWidgetState, lines: YaoLines): Promise<void> {
  if (lines.randomYaoCount < 6) {
    spinOrThrow(form, lines, true)
  } else if (await ChartDialogs.confirm('确定清空当前的爻卦，重新开始吗？')) {
    form.update(() => lines.clearThrows())
  }
}

function spinOrThrow(form: BasePaipanInputWidgetState, lines: YaoLines, isSingleYao: boolean): void {
  if (lines.isSpinning) {
    feel()
    throwCoins(form, lines)
  } else {
    form.update(() => lines.spin(isSingleYao))
  }
}
