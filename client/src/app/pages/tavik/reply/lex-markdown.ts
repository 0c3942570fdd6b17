import { Lexer, type Token } from 'marked';

/** The parser looks for the end of each sign through the whole paragraph. */
const MAX_STEPS = 4_000_000;

/** Leaves paragraphs that are full of signs as they are, which would keep the page busy for seconds. */
class LimitedLexer extends Lexer {
  override inlineTokens(text: string, tokens: Token[] = []): Token[] {
    const signs = text.match(/[*_~[`<!]/g)?.length ?? 0;
    if (signs * text.length < MAX_STEPS) return super.inlineTokens(text, tokens);
    tokens.push({ type: 'text', raw: text, text });
    return tokens;
  }
}

/** Every line break counts. */
export const lexMarkdown = (text: string): Token[] => new LimitedLexer({ gfm: true, breaks: true }).lex(text);
