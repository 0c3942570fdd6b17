import { hash, verify } from '@node-rs/argon2';
import { networkOf } from '../core/network-of';
import { FairSlots } from '../core/slots';

/** Hashing takes a thread for long, and of the four there are some must stay free to read files. */
const hashing = new FairSlots(2);

const inTurn = <Result>(address: string, task: () => Promise<Result>) =>
  hashing.run(networkOf(address), task);

interface Typed {
  password: string;
  /** Of the device that sent it. */
  address: string;
}

export const hashPassword = ({ password, address }: Typed) => inTurn(address, () => hash(password));

/** Where there is none, it takes as long to refuse as a wrong one. */
const unmatchableHash = hash('');

export async function isPassword({
  password,
  passwordHash,
  address,
}: Typed & { passwordHash: string | null | undefined }) {
  const isRight = await inTurn(address, async () =>
    verify(passwordHash ?? (await unmatchableHash), password),
  );
  return Boolean(passwordHash) && isRight;
}
