/** Reading guides by topic: the class spirits to look at and the rules of judgement. They are the same for every chart. */
import { enumeration } from './members'
import type { LRPanInfo } from './pan-info'
import topics from './topic-rules.json'

export const StrategyType = enumeration('StrategyType', { hunyin: '婚姻', caiyun: '财运' }, 1)
export type StrategyType = (typeof StrategyType)[keyof typeof StrategyType]

export interface RuleGroup {
  readonly title: string
  readonly lines: readonly string[]
}

export interface Rule {
  /** 类神, the class spirits. */
  readonly leishen: readonly RuleGroup[]
  /** The spirits that matter, joined with 、. */
  readonly shensha: string
  readonly rules: readonly RuleGroup[]
}

interface RulesMap {
  readonly leishen: readonly RuleGroup[]
  readonly shensha: readonly string[]
  readonly rules: readonly RuleGroup[]
}

export abstract class BaseStrategy {
  constructor(
    readonly type: StrategyType,
    readonly panInfo: LRPanInfo,
    private readonly rulesMap: RulesMap,
  ) {}

  getRule(): Rule {
    const { leishen, shensha, rules } = this.rulesMap
    return { leishen, shensha: shensha.join('、'), rules }
  }
}

export class HunYinST extends BaseStrategy {
  constructor(panInfo: LRPanInfo) {
    super(StrategyType.hunyin, panInfo, topics.hunyin)
  }
}

export class CaiYunST extends BaseStrategy {
  constructor(panInfo: LRPanInfo) {
    super(StrategyType.caiyun, panInfo, topics.caiyun)
  }
}
