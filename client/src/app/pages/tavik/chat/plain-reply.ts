/** A reply without its markup. What converts it is loaded with the first one; where it doesn't come, markup stays. */
export async function plainReply(reply: string): Promise<string> {
  try {
    return (await import('../reply/reply-plain-text')).replyPlainText(reply);
  } catch {
    return reply;
  }
}
