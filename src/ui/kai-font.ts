/** The Kai style font, in its one weight for text. Its pieces are fetched as their characters appear. */
import '@fontsource/lxgw-wenkai/500.css'
