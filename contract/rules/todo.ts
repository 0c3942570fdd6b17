/** In the order of menus. */
export const todoPriorities = ['Low', 'Medium', 'High', 'Urgent'] as const;
export type TodoPriority = (typeof todoPriorities)[number];

export const MAX_TODO_TITLE_LENGTH = 300;
