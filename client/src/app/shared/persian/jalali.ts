export * from '#contract/rules/jalali';
