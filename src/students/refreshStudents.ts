import { queryClient } from '@/core/backend/queryClient';

/** Lists, classes and figures of all modules hang on who is in which class. */
export const refreshStudents = () => void queryClient.invalidateQueries();
