// record.ts TRACK FILE: a program of its own, so that the server goes on answering meanwhile.
import { renameSync, writeFileSync } from 'node:fs';
import { setPriority } from 'node:os';
import { recordTrack } from './tracks';

const [id = '', path = ''] = process.argv.slice(2);
setPriority(10);
const unfinished = `${path}.${process.pid}`; // another server may be at the same track
writeFileSync(unfinished, recordTrack(id));
renameSync(unfinished, path);
