/*
 * Gathers the full texts by key; importing it loads all of them, unlike `legal-tables`.
 */
import { cookies } from './cookies';
import type { LegalDoc, LegalDocKey } from './legal-document';
import { privacy } from './privacy';
import { terms } from './terms';

export const legalDocs: Record<LegalDocKey, LegalDoc> = { terms, privacy, cookies };
