/** The door of the lists of switches. */
export { PluginsListView } from './plugins-list-view'
