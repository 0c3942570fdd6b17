/** What browsers with this ability add to the credentials they can be asked for. */
interface CodeRequest extends CredentialRequestOptions {
  otp: { transport: 'sms'[] };
}

/** The code from the next text message that is meant for this page, or null. */
export async function codeFromMessage(signal: AbortSignal): Promise<string | null> {
  if (!('OTPCredential' in globalThis)) return null;
  try {
    const request: CodeRequest = { otp: { transport: ['sms'] }, signal };
    const credential = (await navigator.credentials.get(request)) as { code?: string } | null;
    return credential?.code ?? null;
  } catch {
    return null; // refused, or no longer wanted
  }
}
