#pragma once

/// Hosts may still hand one to the engine, which takes care of its threads itself and never calls it.
class qdThreadHandlerInterface
{
public:
    virtual ~qdThreadHandlerInterface() = default;

    virtual void ExceptionHandler() = 0;
};
