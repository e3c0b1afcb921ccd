import { decoded } from '../../services/character-references';

/** A tag, however its attributes are quoted, or a comment. One that never ends takes the rest with it. */
export const tag = /<!--[\s\S]*?(?:-->|$)|<[/!?]?[a-z](?:=\s*"[^"]*(?:"|$)|=\s*'[^']*(?:'|$)|[^>])*(?:>|$)/gi;

/** The text between the tags, as a browser gives it for an element that isn't shown. */
export const textContent = (markup: string): string => decoded(markup.replace(tag, ''));
