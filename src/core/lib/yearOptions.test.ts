/*
 * Checks that a current year not written in full is offered only when no year is stored.
 */
import { expect, it, vi } from 'vitest';
import { yearChoices } from './yearOptions';

vi.mock('../backend/client', () => ({ supabase: null }));

it.each([
  [['2023/2024', '2024/2025'], '2025/2026', ['2025/2026', '2024/2025', '2023/2024']],
  [['2024/2025'], '25/26', ['2024/2025']],
  [[], '25/26', ['25/26']],
])('%j and %s', (stored, current, choices) => expect(yearChoices(stored, current)).toEqual(choices));
