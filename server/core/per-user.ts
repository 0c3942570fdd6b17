/** For a route: so many requests of one user in ten minutes. */
export const perUser = (max: number) =>
  ({
    config: {
      rateLimit: {
        max,
        timeWindow: 600_000,
        keyGenerator: ({ userId }: { userId: string }) => userId,
        hook: 'preHandler',
      },
    },
  }) as const;
