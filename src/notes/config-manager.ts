/** Which pages the casting home shows as tabs and which help tabs the Liu Ren chart shows, and in which order. */
import { field, logger, type RecordOf, recordType } from '../base'
import { readRecords, writeRecords } from './notebook-cache'
import { SCHOOLS } from './schools'

const PluginBean = recordType('PluginBean', {
  pluginName: field.text('pluginName', ''),
  /** Smaller ones come first. */
  sortValue: field.integer('sortValue', 0),
  /** 1 = shown, 0 = hidden. An entry without it is hidden. */
  showStatus: field.integer('showStatus', 0),
})
export type PluginBean = RecordOf<typeof PluginBean>

/** The entries of a configuration by name, in their stored order. */
export type PluginMap = Map<string, PluginBean>

export const PLUGINS_CONFIG_KEY = 'PluginsConfigKey'
export const LIUREN_HELP_CONFIG_KEY = 'LRHelpSettingConfigKeyV3'

export type ConfigKey = typeof PLUGINS_CONFIG_KEY | typeof LIUREN_HELP_CONFIG_KEY

const entry = (pluginName: string, sortValue: number, showStatus = 1): PluginBean => ({
  pluginName,
  sortValue,
  showStatus,
})

const SHOWN_TABS = ['日历', ...Object.values(SCHOOLS).map(({ name }) => name)]
const HOME_TABS = [
  ...SHOWN_TABS.map((name, i) => entry(name, i + 1)),
  entry('随笔', SHOWN_TABS.length + 1, 0),
]
/** The place 4 is free. */
const LIUREN_HELP_TABS = [
  ...['直指', '神煞', '旺衰'].map((name, i) => entry(name, i + 1)),
  ...['批注', '集应钤', '案例', '占法', '取象'].map((name, i) => entry(name, i + 5)),
]

const builtIn = (key: ConfigKey): readonly PluginBean[] =>
  key === LIUREN_HELP_CONFIG_KEY ? LIUREN_HELP_TABS : HOME_TABS

export const ConfigManager = {
  /** The stored configuration, followed by the built-in entries that it lacks. The map belongs to the caller. */
  getPlugins(key: ConfigKey): PluginMap {
    const plugins: PluginMap = new Map()
    for (const plugin of readRecords(key, PluginBean)) plugins.set(plugin.pluginName, plugin)
    for (const plugin of builtIn(key))
      if (!plugins.has(plugin.pluginName)) plugins.set(plugin.pluginName, { ...plugin })
    return plugins
  },

  /** The tabs of the casting home that are shown, in their order. */
  getShowPlugins(): PluginBean[] {
    return [...ConfigManager.getPlugins(PLUGINS_CONFIG_KEY).values()]
      .filter(plugin => plugin.showStatus === 1)
      .sort((a, b) => a.sortValue - b.sortValue)
  },

  /** An empty map brings the built-in configuration back. */
  setPlugins(key: ConfigKey, plugins: PluginMap): void {
    logger.debug(`setplugins: ${[...plugins.keys()].join(' ')}`)
    writeRecords(key, PluginBean, [...plugins.values()])
  },
}
