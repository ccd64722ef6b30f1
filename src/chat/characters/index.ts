/** The screens on which characters are found, made and changed. */
export { CharacterCreatePage, CharacterEditPage } from './character-pages'
export { CharactersPage } from './characters-page'
